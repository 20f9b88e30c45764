/** How much of each edge of the window lies under the system's bars or a cut-out, in points. */
export interface SafeArea {
    readonly top: number;
    readonly bottom: number;
}

/**
 * Always take the top from here: the runtime of the styles counts it from the screen's edge, which is not the window's
 * edge in the lower half of a split screen. For any other edge a style may use its runtime.
 */
export type UseSafeArea = () => SafeArea;
