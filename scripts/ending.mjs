// How a program hears that it shall end.

/**
 * Node undoes what nohup has set, for itself and for all that it starts. But nohup also keeps the output from the
 * terminal: whoever has sent it elsewhere is taken to want what outlives the terminal.
 */
export const outlivesTerminal = process.platform !== 'win32' && !process.stdout.isTTY;

// npm passes a signal on to its shell only, which ends and leaves this running. Other parents may leave it on purpose.
const parent = process.ppid;
const watch = setInterval(() => {
    if (process.ppid === parent || !process.env.npm_lifecycle_event) return;
    clearInterval(watch);
    process.kill(process.pid, 'SIGTERM');
}, 500).unref();

const SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'];

/** Calls `leave` with the number of each signal that asks for an end, until the function that it returns is called. */
export function onEnding(leave) {
    const hear = (name, number) => {
        // The terminal takes npm and its shell along.
        if (name === 'SIGHUP' && outlivesTerminal) clearInterval(watch);
        else leave(number);
    };
    for (const name of SIGNALS) process.on(name, hear);
    return () => {
        for (const name of SIGNALS) process.off(name, hear);
    };
}
