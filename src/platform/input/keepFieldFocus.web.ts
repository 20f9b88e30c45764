import type { KeepFieldFocus, MovesFocusInto, TakeFocusFromButton } from './keepFieldFocus.types';

// Otherwise the click would focus the button, and the letters typed next would be lost.
export const keepFieldFocus: KeepFieldFocus = { onMouseDown: (event) => event.preventDefault() };

/**
 * When the Enter key presses a button, the browser then writes a line break into whatever has the focus. The focus may
 * move to the field only after that.
 */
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

export const movesFocusInto: MovesFocusInto = (view, { nativeEvent }) => {
    const { relatedTarget } = nativeEvent as unknown as FocusEvent;
    return relatedTarget instanceof Node && (view as unknown as Node | null)?.contains(relatedTarget) === true;
};
