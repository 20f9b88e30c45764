import { type Clock, systemClock } from '@/utils/async/time';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import { isSessionOnline } from '../sessions/sessionState';
import { storage } from './storage';

/** How long to wait for a sign of life from an agent that has just started, or whose computer has just woken. */
const SIGN_OF_LIFE_MS = 4_000;

interface SignOfLifeWait {
    /** The condition to wait for. Without it the session has to be online. */
    sign?: (session: Session) => boolean;
    milliseconds?: number;
    store?: Pick<typeof storage, 'getState' | 'subscribe'>;
    clock?: Clock;
}

/** Resolves to true as soon as the session is online, and to false if it is not by the end of the given time. */
export function untilOnline(
    sessionId: string,
    {
        sign = isSessionOnline,
        milliseconds = SIGN_OF_LIFE_MS,
        store = storage,
        clock = systemClock,
    }: SignOfLifeWait = {},
): Promise<boolean> {
    const isOnline = () => {
        const session = ownEntry(store.getState().sessions, sessionId);
        return session !== undefined && sign(session);
    };
    if (isOnline()) return Promise.resolve(true);
    return new Promise((resolve) => {
        const settle = (result: boolean) => {
            clock.clearTimeout(timer);
            unsubscribe();
            resolve(result);
        };
        const timer = clock.setTimeout(() => settle(isOnline()), milliseconds);
        const unsubscribe = store.subscribe(() => isOnline() && settle(true));
    });
}
