/** A tap that follows another one so soon is the same finger coming down again, not a new decision. */
export const DOUBLE_TAP_MS = 500;

/** `since` is a reading of `performance.now()`. */
export function isDoubleTap(since: number): boolean {
    return performance.now() - since < DOUBLE_TAP_MS;
}
