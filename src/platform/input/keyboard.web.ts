import { addTestHook } from '../testHooks';
import type { Keyboard } from './keyboard.types';

/** About as long as the phone's keyboard takes to leave. */
const LEAVING_MS = 200;

const changes = new Set<() => void>();
const hidings = new Set<() => void>();
let height = 0;
let isVisible = false;
let leaving: ReturnType<typeof setTimeout> | undefined;

function tell(listeners: Set<() => void>): void {
    for (const listener of [...listeners]) listener();
}

const listenTo = (listeners: Set<() => void>) => (listener: () => void) => {
    listeners.add(listener);
    return () => {
        listeners.delete(listener);
    };
};

function move(to: number): void {
    if (to === height) return;
    clearTimeout(leaving);
    height = to;
    if (to > 0) isVisible = true;
    else {
        leaving = setTimeout(() => {
            isVisible = false;
            tell(hidings);
        }, LEAVING_MS);
    }
    tell(changes);
}

addTestHook('showKeyboard', (to: number = 320) => move(to));
addTestHook('hideKeyboard', () => move(0));
addTestHook('keyboardHeight', () => height);

/** A browser has none but the one that a test plays. */
export const keyboard: Keyboard = {
    height: () => height,
    subscribe: listenTo(changes),
    isVisible: () => isVisible,
    onDidHide: listenTo(hidings),
    dismiss: () => {
        if (height === 0) return;
        if (typeof document !== 'undefined') (document.activeElement as HTMLElement | null)?.blur();
        move(0);
    },
};
