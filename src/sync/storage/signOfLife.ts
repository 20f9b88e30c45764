import { type Clock, systemClock } from '@/utils/async/time';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import { isSessionOnline } from '../sessions/sessionState';
import { storage } from './storage';

/** How long to wait for a sign of life from an agent that has just started, or whose computer has just woken. */
export const SIGN_OF_LIFE_MS = 4_000;

interface SignOfLifeWait {
    /** The condition to wait for. Without it the session has to be online. */
    sign?: (session: Session) => boolean;
    milliseconds?: number;
    store?: Pick<typeof storage, 'getState' | 'subscribe'>;
    clock?: Clock;
}

/**
 * Resolves to true as soon as the session is online, and to false if it is not by the end of the given time. If its
 * agent is on its way by then, the wait goes on until the agent arrives or is no longer expected.
 */
export function untilOnline(
    sessionId: string,
    {
        sign = isSessionOnline,
        milliseconds = SIGN_OF_LIFE_MS,
        store = storage,
        clock = systemClock,
    }: SignOfLifeWait = {},
): Promise<boolean> {
    const held = () => ownEntry(store.getState().sessions, sessionId);
    const isOnline = () => {
        const session = held();
        return session !== undefined && sign(session);
    };
    if (isOnline()) return Promise.resolve(true);
    return new Promise((resolve) => {
        let isTimeUp = false;
        const look = () => {
            const result = isOnline();
            if (!result && (!isTimeUp || held()?.expectedSince)) return;
            clock.clearTimeout(timer);
            unsubscribe();
            resolve(result);
        };
        const timer = clock.setTimeout(() => {
            isTimeUp = true;
            look();
        }, milliseconds);
        const unsubscribe = store.subscribe(look);
    });
}
