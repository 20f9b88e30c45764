/** The picture that the system shows while the app starts. */
export interface SplashScreen {
    /** Keeps the picture up until `hide` is called. */
    keep(): void;
    /** Lets the picture fade out. */
    hide(): void;
}
