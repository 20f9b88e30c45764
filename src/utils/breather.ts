const LONGEST_STRETCH_MS = 12;

/** Long work awaits the returned function between its steps, so that touches and frames get their turn. */
export function createBreather(): () => Promise<void> {
    let since = performance.now();
    return async () => {
        if (performance.now() - since < LONGEST_STRETCH_MS) return;
        await new Promise((resolve) => setTimeout(resolve, 0));
        since = performance.now();
    };
}
