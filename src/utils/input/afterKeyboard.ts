/** How long to wait for the keyboard to close, because the phone does not always report that it has. */
const LONGEST_WAIT_MS = 420;

interface Keyboard {
    isVisible(): boolean;
    onDidHide(listener: () => void): () => void;
    dismiss(): void;
}

/**
 * Opens a popup that the keyboard would cover. If the keyboard is open, it is closed first, and its field loses the
 * focus. Returns the function that cancels the opening.
 */
export function afterKeyboard(keyboard: Keyboard, open: () => void, blurField: () => void): () => void {
    if (!keyboard.isVisible()) {
        open();
        return () => {};
    }
    const cancel = () => {
        clearTimeout(timer);
        unsubscribe();
    };
    const go = () => {
        cancel();
        open();
    };
    const timer = setTimeout(go, LONGEST_WAIT_MS);
    const unsubscribe = keyboard.onDidHide(go);
    blurField();
    keyboard.dismiss();
    return cancel;
}
