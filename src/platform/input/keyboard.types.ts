/** The keyboard on the screen. It lies over the app: the window never shrinks for it. */
export interface Keyboard {
    /** What it covers once it has moved, in points from the screen's edge, so with the navigation bar. 0 as it leaves. */
    height(): number;
    /** Told when it begins to move, and when it changes its size. */
    subscribe(listener: () => void): () => void;
    /** From the moment it begins to rise until it has gone. */
    isVisible(): boolean;
    /** Told when it has gone. Some phones never say so. */
    onDidHide(listener: () => void): () => void;
    /** Also takes the focus from the field. */
    dismiss(): void;
}
