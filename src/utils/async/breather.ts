import { delay } from './time';

const LONGEST_STRETCH_MS = 12;

/** Long work awaits the returned function between its steps, so that touches and frames get their turn. */
export function createBreather(stretchMs = LONGEST_STRETCH_MS): () => Promise<void> {
    let since = performance.now();
    return async () => {
        if (performance.now() - since < stretchMs) return;
        await delay(0);
        since = performance.now();
    };
}
