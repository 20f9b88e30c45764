export interface LiveBlur {
    /** Whether what lies under a view can be blurred as it moves. */
    readonly isAvailable: boolean;
    /** Whether only a view marked for it can be blurred, see `BlurStage`. */
    readonly needsStage: boolean;
}
