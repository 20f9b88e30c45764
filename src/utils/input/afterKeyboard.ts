/** The keyboard does not always tell that it has gone. */
const LONGEST_WAIT_MS = 420;

interface Keyboard {
    isVisible(): boolean;
    onDidHide(listener: () => void): () => void;
    dismiss(): void;
}

/**
 * Opens a popup that the keyboard would cover: at once where there is none, otherwise after sending it away and taking
 * the focus from its field. Returns the function that calls the opening off.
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
