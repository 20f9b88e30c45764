import { addTestHook } from '../testHooks';
import type { TakeBackButton } from './backButton.types';

let takers: { onPress: () => void }[] = [];

/** Answers whether anybody had taken it. */
addTestHook('pressBack', () => {
    const taker = takers.at(-1);
    taker?.onPress();
    return taker !== undefined;
});

/** A browser's own Back cannot be taken: only a test presses this one. */
export const takeBackButton: TakeBackButton = (onPress) => {
    const taker = { onPress };
    takers.push(taker);
    return () => {
        takers = takers.filter((other) => other !== taker);
    };
};
