/*
 * Wraps recorders so that one shared store tells whether a wrapped one is in use, from the call of
 * prepare until its stop has settled.
 */
import { createStore } from 'zustand/vanilla';
import type { Recorder } from '@/platform/media/microphone.types';

const open = new Set<Recorder>();

/** Whether somebody is being recorded, on whichever screen. */
export const microphoneInUse = createStore(() => false);

export function watchUse(recorder: Recorder): Recorder {
    const tell = () => microphoneInUse.setState(open.size > 0, true);
    return {
        ...recorder,
        prepare: (onBroken) => {
            open.add(recorder);
            tell();
            return recorder.prepare(onBroken);
        },
        stop: () =>
            recorder.stop().finally(() => {
                // Runs even if stopping fails; otherwise the store would stay true.
                open.delete(recorder);
                tell();
            }),
    };
}
