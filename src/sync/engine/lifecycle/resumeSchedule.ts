import type { EngineTimers } from '../engineTimers';

export const RESUME_STAGGER_MS = 300;

type Operation = () => void;

/** What matters most happens at once, the rest one by one, and only while somebody is still looking. */
export function scheduleResumeInvalidations(
    immediate: readonly Operation[],
    deferred: readonly Operation[],
    isStillActive: () => boolean,
    timers: Pick<EngineTimers, 'after'>,
    stagger = RESUME_STAGGER_MS,
): void {
    for (const operation of immediate) operation();
    deferred.forEach((operation, index) => {
        timers.after(stagger * (index + 1), () => {
            if (isStillActive()) operation();
        });
    });
}
