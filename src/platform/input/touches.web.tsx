import { View } from 'react-native';
import { fingers } from '@/utils/input/fingers';
import { keyboard } from './keyboard';
import type { Touches } from './touches.types';

const fill = { flex: 1 } as const;

/** The element on which the newest finger, or the mouse, came down. */
let touched: EventTarget | null = null;

/**
 * The click of a key has no `detail`. In Firefox that of a screen reader has one, but names no kind of pointer. A program,
 * such as an extension that clicks by letters, may send any `detail`.
 */
const isByPointer = ({ detail, pointerType, isTrusted }: PointerEvent) => isTrusted && !!detail && pointerType !== '';

const CONTROL = 'a, [role=button], [tabindex]';

/**
 * On a phone a press belongs to the control on which the finger came down. A browser's click goes to whatever is under
 * the finger when it lifts, such as an entry of the menu that holding the finger has opened, or to a row that takes the
 * mouse at the end of a text that was marked. Such clicks are dropped.
 */
function passOverStray(click: MouseEvent): void {
    const control = click.target instanceof Element && click.target.closest(CONTROL);
    if (!control || !isByPointer(click as PointerEvent) || !(touched instanceof Node)) return;
    if (!touched.isConnected || control.contains(touched)) return;
    click.stopImmediatePropagation();
    click.preventDefault();
}

const CHOICE = '[role=radio], [role=checkbox], [role=tab], [role=menuitem]';

/** The element on which the space bar went down. */
let spaced: EventTarget | null = null;

/** React Native presses only buttons by the space bar, and the page would scroll. */
function chooseBySpace(event: KeyboardEvent): void {
    const { key, type, target } = event;
    if (key !== ' ') return;
    const isWhole = type === 'keyup' && target === spaced;
    spaced = type === 'keydown' ? target : null;
    if (!(target instanceof HTMLElement) || !target.matches(CHOICE)) return;
    event.preventDefault();
    // As with a button, the key has to go down and up on the same choice: one that takes the focus meanwhile, or gets it
    // back, must not hear the rest of a press.
    if (isWhole) target.click();
}

const upset = () => fingers.upheavals.note();
if (typeof window !== 'undefined') {
    const cameDown = ({ clientX, clientY, timeStamp, target }: PointerEvent) => {
        touched = target;
        fingers.cameDown(clientX, clientY, timeStamp);
    };
    window.addEventListener('pointerdown', cameDown, { capture: true, passive: true });
    window.addEventListener('click', passOverStray, { capture: true });
    window.addEventListener('keydown', chooseBySpace);
    window.addEventListener('keyup', chooseBySpace);
    window.addEventListener('resize', upset);
}
keyboard.subscribe(upset);

export const touches: Touches = {
    Root: ({ children }) => <View style={fill}>{children}</View>,
    // A browser's click may go to another control than the one on which the finger came down.
    originOf: ({ currentTarget, nativeEvent }) => {
        // For Enter on a choice, which is no button of the browser's, the press is the browser's own event.
        if (!nativeEvent || !isByPointer(nativeEvent as unknown as PointerEvent)) return 'noFinger';
        return (currentTarget as unknown as Node).contains(touched as Node | null) ? 'finger' : 'strayFinger';
    },
};
