import { untilAppIsUsed } from '@/platform/app/untilAppIsUsed';
import { ownEntry } from '@/utils/values/ownEntry';
import type { EngineContext } from '../engineContext';

const ATTEMPTS = 3;
const ATTEMPT_MS = 4_000;
const PAUSE_STEP_MS = 300;

/**
 * A session that was just started may be spoken to before this device has heard of it. Fails after 13 seconds; those in
 * which the app was away do not count, as a phone in a pocket may have no line, or sleep.
 */
export async function ensureSessionReady(engine: EngineContext, sessionId: string): Promise<void> {
    while (!isSessionReady(engine, sessionId)) {
        const wasUsed = await searchForSession(engine, sessionId);
        if (isSessionReady(engine, sessionId)) return;
        if (wasUsed) {
            throw new Error('The message was not sent: this session has not finished syncing. Please try again.');
        }
        await untilReady(engine, sessionId, null, (end) => void untilAppIsUsed(engine.lifecycle).then(end));
    }
}

/** Asks for the list up to three times. Whether somebody used the app all the while. */
async function searchForSession(engine: EngineContext, sessionId: string): Promise<boolean> {
    let wasUsed = engine.appState === 'active';
    for (let attempt = 0; attempt < ATTEMPTS && !isSessionReady(engine, sessionId); attempt++) {
        if (attempt > 0) await untilReady(engine, sessionId, PAUSE_STEP_MS * attempt);
        await lookForSession(engine, sessionId, attempt === ATTEMPTS - 1);
        wasUsed &&= engine.appState === 'active';
    }
    return wasUsed;
}

/** Known, readable, and with the keys for its messages and its files. */
function isSessionReady({ storage, account }: EngineContext, sessionId: string): boolean {
    const keys = account?.encryption;
    return (
        !!ownEntry(storage.getState().sessions, sessionId)?.metadata &&
        !!keys?.getSessionEncryption(sessionId) &&
        !!keys.getSessionBlobKey(sessionId)
    );
}

/**
 * A list without the session ends the attempt, for the next one to ask again. After the last list the relay may still
 * tell of the session; and while the app is away, a list that failed is not asked for again.
 */
async function lookForSession(engine: EngineContext, sessionId: string, isLast: boolean): Promise<void> {
    const listed = engine.loops.sessions.invalidateAndAwait();
    await untilReady(engine, sessionId, ATTEMPT_MS, (end) => {
        void listed.then(() => !isLast && engine.appState === 'active' && end());
    });
}

/** Ends as soon as the session is ready, at the latest after the given time. Null waits for as long as it takes. */
function untilReady(
    engine: EngineContext,
    sessionId: string,
    milliseconds: number | null,
    endSooner?: (end: () => void) => void,
): Promise<void> {
    return new Promise((resolve) => {
        const end = () => {
            stopTimer();
            unsubscribe();
            resolve();
        };
        const stopTimer = milliseconds === null ? () => {} : engine.timers.after(milliseconds, end);
        const unsubscribe = engine.storage.subscribe(() => isSessionReady(engine, sessionId) && end());
        endSooner?.(end);
    });
}
