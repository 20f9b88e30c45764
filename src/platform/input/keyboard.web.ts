import { Listeners } from '@/utils/listeners';
import { addTestHook } from '../testHooks';
import type { Keyboard } from './keyboard.types';

/** About as long as the phone's keyboard takes to leave. */
const LEAVING_MS = 200;

const changes = new Listeners();
const hidings = new Listeners();
let height = 0;
let isVisible = false;
let leaving: ReturnType<typeof setTimeout> | undefined;

function move(to: number): void {
    if (to === height) return;
    clearTimeout(leaving);
    height = to;
    if (to > 0) isVisible = true;
    else {
        leaving = setTimeout(() => {
            isVisible = false;
            hidings.tell();
        }, LEAVING_MS);
    }
    changes.tell();
}

addTestHook('showKeyboard', (to: number = 320) => move(to));
addTestHook('hideKeyboard', () => move(0));
addTestHook('keyboardHeight', () => height);

/** A browser's page has no such keyboard but the one that a test plays. */
export const keyboard: Keyboard = {
    height: () => height,
    subscribe: changes.subscribe,
    isVisible: () => isVisible,
    onDidHide: hidings.subscribe,
    dismiss: () => {
        if (height === 0) return;
        if (typeof document !== 'undefined') (document.activeElement as HTMLElement | null)?.blur();
        move(0);
    },
};
