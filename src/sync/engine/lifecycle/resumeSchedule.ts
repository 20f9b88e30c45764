import type { EngineTimers } from '../engineTimers';

export const RESUME_STAGGER_MS = 300;

type Operation = () => void;

/** Runs the most important refreshes at once, and the others one by one for as long as the app stays on the screen. */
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
