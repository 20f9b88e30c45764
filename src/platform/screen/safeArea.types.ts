/** How much of each edge of the window lies under the system's bars or a cut-out, in points. */
export interface SafeArea {
    readonly top: number;
    readonly bottom: number;
}

/**
 * The top comes from here alone: a style's runtime counts it from the screen's edge, which is not the window's in the
 * lower half of a split screen. A style that only keeps clear of another edge takes that from its runtime.
 */
export type UseSafeArea = () => SafeArea;
