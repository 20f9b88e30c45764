const PAUSE_MS = 10_000;

/** For a run of minutes: shows how far it is, but not each time that it is told. */
export function nowAndThen(): (line: () => string) => void {
    let toldAt = performance.now();
    return (line) => {
        if (performance.now() - toldAt < PAUSE_MS) return;
        toldAt = performance.now();
        console.log(line());
    };
}
