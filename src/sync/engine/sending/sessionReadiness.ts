import { untilAppIsUsed } from '@/platform/app/untilAppIsUsed';
import { ownEntry } from '@/utils/values/ownEntry';
import type { EngineContext } from '../engineContext';

const ATTEMPTS = 3;
const ATTEMPT_MS = 4_000;
const PAUSE_STEP_MS = 300;

/**
 * Waits until messages can be sent to the session, because one that was just started may not be known here yet. Rejects
 * after 13 seconds. Attempts during which the app was in the background do not count: a phone in a pocket may be
 * offline or asleep.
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

/** Fetches the session list up to three times. Resolves to whether the app was on the screen all the while. */
async function searchForSession(engine: EngineContext, sessionId: string): Promise<boolean> {
    let wasUsed = engine.appState === 'active';
    for (let attempt = 0; attempt < ATTEMPTS && !isSessionReady(engine, sessionId); attempt++) {
        if (attempt > 0) await untilReady(engine, sessionId, PAUSE_STEP_MS * attempt);
        await lookForSession(engine, sessionId, attempt === ATTEMPTS - 1);
        wasUsed &&= engine.appState === 'active';
    }
    return wasUsed;
}

/** Whether the session is known, its metadata is readable, and the keys for its messages and files are there. */
function isSessionReady({ storage, account }: EngineContext, sessionId: string): boolean {
    const keys = account?.encryption;
    return (
        !!ownEntry(storage.getState().sessions, sessionId)?.metadata &&
        !!keys?.getSessionEncryption(sessionId) &&
        !!keys.getSessionBlobKey(sessionId)
    );
}

/**
 * Fetches the session list once and waits for the session. If the list comes without it, the attempt ends early, so
 * that the next one can ask again. The last attempt always waits to its end, because the relay may still announce the
 * session. So does any attempt in the background, where a list that failed is not fetched again.
 */
async function lookForSession(engine: EngineContext, sessionId: string, isLast: boolean): Promise<void> {
    const listed = listSession(engine, sessionId);
    await untilReady(engine, sessionId, ATTEMPT_MS, (end) => {
        void listed.then(() => !isLast && engine.appState === 'active' && end());
    });
}

/** Asks for another list only if the session is not in the one that may be on its way. */
async function listSession(engine: EngineContext, sessionId: string): Promise<void> {
    const { sessions } = engine.loops;
    await sessions.awaitQueue();
    if (!isSessionReady(engine, sessionId)) await sessions.invalidateAndAwait();
}

/**
 * Resolves as soon as the session is ready, and at the latest after the given time. With null it waits for as long as
 * it takes.
 */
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
