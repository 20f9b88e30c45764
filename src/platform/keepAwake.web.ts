import type { KeepAwake } from './keepAwake.types';
import { addTestHook } from './testHooks';

let holds = 0;
addTestHook('isKeptAwake', () => holds > 0);

/** The browser gives its lock back by itself when the page is hidden. */
export const keepAwake: KeepAwake = () => {
    holds++;
    const lock = navigator.wakeLock?.request('screen').catch(() => null);
    return () => {
        holds--;
        void lock?.then((held) => held?.release());
    };
};
