/** The keyboard on the screen. It lies over the app: the window never shrinks for it. */
export interface Keyboard {
    /**
     * How much the keyboard covers once it has moved, in points from the screen's lower edge, so including the
     * navigation bar. 0 as soon as it begins to leave.
     */
    height(): number;
    /** Calls the listener when the keyboard begins to move, and when it changes its size. */
    subscribe(listener: () => void): () => void;
    /** True from the moment the keyboard begins to rise until it has gone. */
    isVisible(): boolean;
    /** Calls the listener when the keyboard has gone. Some phones never report that. */
    onDidHide(listener: () => void): () => void;
    /** Also takes the focus from the field. */
    dismiss(): void;
}
