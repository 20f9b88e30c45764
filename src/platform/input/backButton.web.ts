import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';
import { addTestHook } from '../testHooks';
import type { IsSecondEscape, TakeBackButton } from './backButton.types';

/** When Escape last came before its newest press. Whatever reached the buttons that stop the agent does not count. */
let takenAt = Number.NEGATIVE_INFINITY;
/** When it last came by its newest press, until those buttons have asked about that one. */
let pressedAt: number | undefined;

function noteEscape({ key, repeat, timeStamp }: KeyboardEvent): void {
    if (key !== 'Escape') return;
    if (!repeat) takenAt = pressedAt ?? takenAt;
    // A key that is held is still the same press, and stays forgotten if that one is.
    if (!repeat || pressedAt) pressedAt = timeStamp;
}

// Before any `pressByEscape`, which keeps the key from all others.
if (typeof document !== 'undefined') document.addEventListener('keydown', noteEscape, { capture: true });

export const isSecondEscape: IsSecondEscape = () => {
    const isSecond = !!pressedAt && pressedAt - takenAt < DOUBLE_TAP_MS;
    pressedAt = undefined;
    return isSecond;
};

let takers: { onPress: () => void }[] = [];

/** Returns whether there was a handler. */
addTestHook('pressBack', () => {
    const taker = takers.at(-1);
    taker?.onPress();
    return taker !== undefined;
});

function pressByEscape(event: KeyboardEvent): void {
    // An open dialog closes itself by Escape.
    const isInDialog = event.target instanceof Element && event.target.closest('[aria-modal=true]');
    if (event.key !== 'Escape' || isInDialog) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    takers.at(-1)?.onPress();
}

/** A browser's own Back cannot be taken: Escape stands in for it. */
export const takeBackButton: TakeBackButton = (onPress) => {
    const taker = { onPress };
    takers.push(taker);
    // Captured, to come before the text field that has the focus: there Escape would stop the agent.
    document.addEventListener('keydown', pressByEscape, { capture: true });
    return () => {
        takers = takers.filter((other) => other !== taker);
        if (takers.length === 0) document.removeEventListener('keydown', pressByEscape, { capture: true });
    };
};
