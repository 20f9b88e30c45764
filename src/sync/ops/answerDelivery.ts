import { t } from '@/text/t';
import { backoff, delay } from '@/utils/async/time';
import { deepEqual } from '@/utils/values/deepEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import { engineAccess } from '../engineAccess';
import { NoLineError } from '../relay/socket/socketClient';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';

/** An answer leaves at most this long after the press. Later the person may no longer mean it. */
const VALID_MS = 60_000;
/** How long the agent state may take to show an answer that has reached the computer. */
const SHOWS_AFTER_MS = 2_000;

interface Delivery {
    sessionId: string;
    requestId: string;
    send: () => Promise<void>;
    /** Returns false once the caller knows that the request was decided. */
    isUndecided?: () => boolean;
    /** Returns false if the person has chosen something since the press that the answer would undo. */
    isMeant?: () => boolean;
}

/**
 * Sends an answer to the computer. Without a connection the answer waits for the next one. If the connection breaks
 * during the call, either the answer or only its confirmation may be lost, and the answer is sent again. Both happen
 * only if the agent still asks exactly the same by then. Also returns when the request was decided meanwhile.
 */
export async function deliverAnswer(delivery: Delivery): Promise<void> {
    const { sessionId, requestId, send, isUndecided = () => true, isMeant = () => true } = delivery;
    const pressedAt = Date.now();
    const asked = requestOf(sessionId, requestId);
    /** Resolves on the next connection to whether the request is still open. Throws if the answer no longer counts. */
    const isAwaited = async (showsAfter: number, failure: unknown) => {
        const hasLooked = await Promise.race([lookOnNextLine(showsAfter), delay(VALID_MS).then(() => false)]);
        const stillAsked = requestOf(sessionId, requestId);
        if (!stillAsked || !isUndecided()) return false;
        const isValid = Date.now() - pressedAt < VALID_MS && deepEqual(stillAsked, asked) && isMeant();
        if (!hasLooked || !isValid) throw failure;
        return true;
    };
    if (asked && !hasLine() && !(await isAwaited(0, new NoLineError(t('modals.serverUnreachable'))))) return;
    for (;;) {
        try {
            return await send();
        } catch (error) {
            // With the connection still up, the computer or the relay has reported the failure, and sending again would
            // not help.
            if (hasLine() || !asked) throw error;
            if (!(await isAwaited(SHOWS_AFTER_MS, error))) return;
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
 * over if the connection breaks meanwhile. `showsAfter` is how long to wait for the agent state to show an answer that
 * may have arrived.
 */
async function lookOnNextLine(showsAfter: number): Promise<true> {
    do {
        await untilLine();
        await delay(showsAfter);
        // A list that was asked for earlier may hang for a minute, so this does not wait for it.
        await backoff(() => engineAccess().refreshSessionsOnce(), { persistent: true });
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
