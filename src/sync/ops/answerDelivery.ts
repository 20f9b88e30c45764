import { delay } from '@/utils/async/time';
import { deepEqual } from '@/utils/values/deepEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import { engineAccess } from '../engineAccess';
import { sessionOf } from '../storage/sessionOf';
import { storage } from '../storage/storage';

/** For so long after the press an answer is still what its writer wants to say. */
const VALID_MS = 60_000;
/** An answer that has reached the computer shows in the agent state a moment later. */
const SHOWS_AFTER_MS = 2_000;

interface Delivery {
    sessionId: string;
    requestId: string;
    send: () => Promise<void>;
    /** Whether the caller has heard of no decision yet. */
    isUndecided?: () => boolean;
}

/**
 * Gives an answer to the computer. A call that was under way when the line went may have been lost, or only the word of
 * its arrival. So the answer goes out again where the relay tells, on the next line, that the agent still asks the very
 * same thing. Also returns when the request was decided meanwhile.
 */
export async function deliverAnswer(delivery: Delivery): Promise<void> {
    const { sessionId, requestId, send, isUndecided = () => true } = delivery;
    const pressedAt = Date.now();
    const asked = requestOf(sessionId, requestId);
    for (;;) {
        try {
            return await send();
        } catch (error) {
            // While there is a line, a failure is the computer's own word, or the relay's.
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

/** What was told before the line went, or while it was away, says nothing of now. */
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
