import { ownEntry } from '@/utils/values/ownEntry';
import type { EngineContext } from '../engineContext';

const ATTEMPTS = 3;
const REFRESH_MS = 4_000;
const PAUSE_STEP_MS = 300;

/** A session that was just started may be spoken to before this device has heard of it. Fails after 13 seconds. */
export async function ensureSessionReady(engine: EngineContext, sessionId: string): Promise<void> {
    for (let attempt = 0; !isSessionReady(engine, sessionId); attempt++) {
        if (attempt === ATTEMPTS) {
            throw new Error('The message was not sent: this session has not finished syncing. Please try again.');
        }
        if (attempt > 0) await engine.timers.pause(PAUSE_STEP_MS * attempt);
        await refreshSessions(engine);
    }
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

/** Waits for it no longer than a person would. */
async function refreshSessions({ loops, timers }: EngineContext): Promise<void> {
    let stopWaiting = () => {};
    const limit = new Promise<void>((resolve) => {
        stopWaiting = timers.after(REFRESH_MS, resolve);
    });
    await Promise.race([loops.sessions.invalidateAndAwait(), limit]);
    stopWaiting();
}
