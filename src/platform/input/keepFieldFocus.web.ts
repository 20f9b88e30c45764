import type { KeepFieldFocus, TakeFocusFromButton } from './keepFieldFocus.types';

// The browser would give the focus to the button, and the letters that follow to nobody.
export const keepFieldFocus: KeepFieldFocus = { onMouseDown: (event) => event.preventDefault() };

/** Until the browser has written the line break of the Enter key that pressed the button, wherever the focus is. */
const KEY_WRITES_MS = 50;

export const takeFocusFromButton: TakeFocusFromButton = (field) => {
    const button = document.activeElement;
    if (!(button instanceof HTMLButtonElement)) return;
    setTimeout(() => {
        // A button that is disabled while it has the focus loses it to the page.
        const { activeElement, body } = document;
        if (activeElement === button || activeElement === body) field?.focus();
    }, KEY_WRITES_MS);
};
