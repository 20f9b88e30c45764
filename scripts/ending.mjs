// Tells a program when it is asked to end.

/**
 * Whether this program should go on when its terminal closes, as under "nohup". Node undoes that setting for itself and
 * for all that it starts, so this looks at the output instead, which "nohup" keeps away from the terminal.
 */
export const outlivesTerminal = process.platform !== 'win32' && !process.stdout.isTTY;

// npm passes a signal only to its shell. The shell ends, and this program would go on, so it ends once its parent is
// gone. Other parents may leave a program running on purpose.
const parent = process.ppid;
const watch = setInterval(() => {
    if (process.ppid === parent || !process.env.npm_lifecycle_event) return;
    clearInterval(watch);
    process.kill(process.pid, 'SIGTERM');
}, 500).unref();

const SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'];

/** Calls `leave` with the number of each signal that asks for an end. Returns the function that stops the listening. */
export function onEnding(leave) {
    const hear = (name, number) => {
        // The closed terminal also ends npm and its shell, which must not end this program.
        if (name === 'SIGHUP' && outlivesTerminal) clearInterval(watch);
        else leave(number);
    };
    for (const name of SIGNALS) process.on(name, hear);
    return () => {
        for (const name of SIGNALS) process.off(name, hear);
    };
}
