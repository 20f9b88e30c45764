import { addTestHook } from '../testHooks';
import type { KeepAwake } from './keepAwake.types';

let holds = 0;
addTestHook('isKeptAwake', () => holds > 0);

/** The browser releases the lock by itself when the page is hidden. */
export const keepAwake: KeepAwake = () => {
    holds++;
    const lock = navigator.wakeLock?.request('screen').catch(() => null);
    return () => {
        holds--;
        void lock?.then((held) => held?.release());
    };
};
