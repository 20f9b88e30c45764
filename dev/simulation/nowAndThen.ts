const PAUSE_MS = 10_000;

/** Returns a function that prints the progress of a long run, but only once in `PAUSE_MS`. */
export function nowAndThen(): (line: () => string) => void {
    let toldAt = performance.now();
    return (line) => {
        if (performance.now() - toldAt < PAUSE_MS) return;
        toldAt = performance.now();
        console.log(line());
    };
}
