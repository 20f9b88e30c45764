/**
 * Calls once the views that were just drawn are on the screen. Android carries out a call to a view before it mounts them,
 * and a frame may begin while they are being drawn: the second one is the first that surely has them.
 */
export function whenMounted(call: () => void): void {
    requestAnimationFrame(() => requestAnimationFrame(call));
}
