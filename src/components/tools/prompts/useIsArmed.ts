import { useSyncExternalStore } from 'react';
import { useHasLasted } from '@/hooks/useHasLasted';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';
import { Listeners } from '@/utils/listeners';

/** How many answers this phone has given in each session since it started. */
const answered = new Map<string, number>();
const listeners = new Listeners();

/** The next request comes up under the finger that has just answered this one. */
export function noteAnswer(sessionId: string): void {
    answered.set(sessionId, (answered.get(sessionId) ?? 0) + 1);
    listeners.tell();
}

/**
 * Whether a request has stood there for long enough to be answered by intention. It counts anew for each request, as
 * one card may show several in turn, and after each answer in the session.
 */
export function useIsArmed(sessionId: string, request: string): boolean {
    const count = useSyncExternalStore(listeners.subscribe, () => answered.get(sessionId) ?? 0);
    return useHasLasted(`${count} ${request}`, DOUBLE_TAP_MS);
}
