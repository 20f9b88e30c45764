import { delay } from '@/utils/async/time';
import { deepEqual } from '@/utils/values/deepEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import { engineAccess } from '../engineAccess';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';

/** An answer is sent again for at most this long after the press. Later the person may no longer mean it. */
const VALID_MS = 60_000;
/** How long the agent state may take to show an answer that has reached the computer. */
const SHOWS_AFTER_MS = 2_000;

interface Delivery {
    sessionId: string;
    requestId: string;
    send: () => Promise<void>;
    /** Returns false once the caller knows that the request was decided. */
    isUndecided?: () => boolean;
}

/**
 * Sends an answer to the computer. If the connection breaks during the call, either the answer or only its confirmation
 * may be lost. So the answer is sent again once there is a connection, provided that the agent still asks exactly the
 * same. Also returns when the request was decided meanwhile.
 */
export async function deliverAnswer(delivery: Delivery): Promise<void> {
    const { sessionId, requestId, send, isUndecided = () => true } = delivery;
    const pressedAt = Date.now();
    const asked = requestOf(sessionId, requestId);
    for (;;) {
        try {
            return await send();
        } catch (error) {
            // With the connection still up, the computer or the relay has reported the failure, and sending again would
            // not help.
            if (hasLine() || !asked) throw error;
            const hasLooked = await Promise.race([lookOnNextLine(), delay(VALID_MS).then(() => false)]);
            const stillAsked = requestOf(sessionId, requestId);
            if (!stillAsked || !isUndecided()) return;
            const isValid = Date.now() - pressedAt < VALID_MS && deepEqual(stillAsked, asked);
            if (!hasLooked || !isValid) throw error;
        }
    }
}

function requestOf(sessionId: string, requestId: string): unknown {
    const { requests, communications } = sessionOf(sessionId)?.agentState ?? {};
    return ownEntry(requests ?? {}, requestId) ?? ownEntry(communications ?? {}, requestId);
}

const hasLine = () => storage.getState().socketStatus === 'connected';

/**
 * Waits for a connection and fetches the sessions anew, since the agent state in the store may be out of date. Starts
 * over if the connection breaks meanwhile.
 */
async function lookOnNextLine(): Promise<true> {
    do {
        await untilLine();
        await delay(SHOWS_AFTER_MS);
        await engineAccess().refreshSessions();
    } while (!hasLine());
    return true;
}

function untilLine(): Promise<void> {
    if (hasLine()) return Promise.resolve();
    return new Promise((resolve) => {
        const stop = storage.subscribe(() => {
            if (!hasLine()) return;
            stop();
            resolve();
        });
    });
}
