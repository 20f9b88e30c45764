import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';
import type { KeepAwake } from './keepAwake.types';

let holds = 0;

export const keepAwake: KeepAwake = () => {
    const tag = `hold-${++holds}`;
    // A failure only lets the screen go dark, which is no reason to stop what is under way.
    const held = activateKeepAwakeAsync(tag).catch(() => {});
    return () => {
        void held.then(() => deactivateKeepAwake(tag)).catch(() => {});
    };
};
