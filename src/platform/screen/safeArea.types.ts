/** How much of each edge of the window lies under the system's bars or a cut-out, in points. */
export interface SafeArea {
    readonly top: number;
    readonly bottom: number;
}

/** For views that reckon with the figures. A style that only keeps clear of the bars takes them from its runtime. */
export type UseSafeArea = () => SafeArea;
