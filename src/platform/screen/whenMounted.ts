/**
 * Calls back once the views that were just drawn are mounted: Android would carry out a call to a view before that. A
 * frame may begin while the views are still being drawn, so only the second frame surely has them.
 */
export function whenMounted(call: () => void): void {
    requestAnimationFrame(() => requestAnimationFrame(call));
}
