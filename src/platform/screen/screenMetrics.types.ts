export interface Size {
    readonly width: number;
    readonly height: number;
}

export interface ScreenMetrics {
    /** The whole screen in points, whatever part of it the app has. */
    screen(): Size;
    /** The part that the app has now. It follows rotation, split screen and the browser's window. */
    useWindow(): Size;
}
