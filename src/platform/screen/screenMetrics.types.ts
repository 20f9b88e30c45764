export interface Size {
    readonly width: number;
    readonly height: number;
}

export interface ScreenMetrics {
    /** The whole screen in points, whatever part of it the app has. */
    screen(): Size;
    /** The part that the app has now. */
    window(): Size;
    /** Whether the style runtime measures the usable area rightly here. Before Android 11 it does not. */
    readonly styleRuntimeMeasures: boolean;
}
