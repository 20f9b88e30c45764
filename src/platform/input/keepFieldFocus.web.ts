import type { KeepFieldFocus, MovesFocusInto, TakeFocusFromButton, TypeOnAfterClick } from './keepFieldFocus.types';

// Otherwise the click would focus the button, and the letters typed next would be lost.
export const keepFieldFocus: KeepFieldFocus = { onMouseDown: (event) => event.preventDefault() };

const CONTROL = 'button, a, [role=radio], [role=checkbox], [role=tab]';
/** A hand that clicks may move the mouse by as much. */
const JITTER = 4;

/** The control on which the mouse came down, and the field that has lost the focus by that. */
let press: { control: Element; x: number; y: number; field?: HTMLElement } | undefined;

if (typeof window !== 'undefined') {
    const begin = ({ pointerType, button, target, clientX: x, clientY: y }: PointerEvent) => {
        const isClick = pointerType === 'mouse' && button === 0 && target instanceof Element;
        const control = isClick && target.closest(CONTROL);
        press = control ? { control, x, y } : undefined;
    };
    // Before the click, so that a menu or a dialog which it opens gives the focus back to the field too.
    const end = ({ clientX, clientY }: PointerEvent) => {
        const pressed = press;
        press = undefined;
        if (!pressed?.field) return;
        const { control, field, x, y } = pressed;
        // The press may have been held until a dialog opened.
        const hasMovedOn = control.isConnected && !document.activeElement?.contains(control);
        // The field would take the marking away. A double click marks a word too, but nobody means that.
        const hasMarked = !getSelection()?.isCollapsed && Math.hypot(clientX - x, clientY - y) > JITTER;
        if (!hasMovedOn && !hasMarked) field.focus({ preventScroll: true });
    };
    window.addEventListener('pointerdown', begin, { capture: true });
    window.addEventListener('pointerup', end, { capture: true });
}

export const typeOnAfterClick: TypeOnAfterClick = {
    onBlur: ({ target }) => {
        if (press) press.field = target as unknown as HTMLElement;
    },
};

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
