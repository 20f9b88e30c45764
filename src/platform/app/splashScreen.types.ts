/** The picture that the system shows while the app starts. */
export interface SplashScreen {
    /** Keeps it up until it is hidden. */
    keep(): void;
    /** It fades out. */
    hide(): void;
}
