import type { PlainTextKey } from '@/text/keys';
import { t } from '@/text/t';
import type { InvalidateSync } from '@/utils/async/loops';
import { HttpError } from '@/utils/errors/httpError';
import { attemptRelayCall } from '../../relay/relayCall';
import type { EngineContext } from '../engineContext';
import { forgetDelays } from './lateMessages';
import { giveUp } from './pendingMessages';
import { disarmIfAllSent, maybeStartBackgroundSendWatchdog, notifyMessageSendFailed } from './sendWatchdog';

/**
 * Each session has an outbox of entries that wait to be posted. Sending appends entries and wakes the session's loop,
 * which posts the whole list at once. A failed post is tried again with the same entries for as long as the app is on
 * the screen, unless the relay keeps refusing them.
 */

/**
 * A request on a dead connection gets no answer. The next attempt uses a new connection, and has to come before the
 * send watchdog gives up.
 */
const POST_TIMEOUT_MS = 15_000;
const SLOWEST_BYTES_PER_MS = 4;
/**
 * How long a refusal has to last before it counts: a relay that is just being set up again may refuse anything for a
 * moment.
 */
const REFUSAL_LIMIT_MS = 20_000;
/**
 * The answers by which the relay refuses the message itself. Any other failure, such as a refused sign-in, may pass,
 * and the message waits for that.
 */
const REFUSALS: Record<number, PlainTextKey | undefined> = {
    404: 'message.sessionUnknown',
    413: 'message.tooLong',
};

export interface OutboxEntry {
    kind: 'user' | 'attachment';
    /** The relay stores only one record per local id, so posting it again after a lost answer does no harm. */
    localId: string;
    /**
     * The local id of the message that this entry belongs to. For a picture that is the id of the text which follows
     * it.
     */
    messageId: string;
    /** Sealed with the session's key, in base64. */
    content: string;
}

export interface SessionOutbox {
    readonly loop: InvalidateSync;
    /** A running flush works on this very list: change it in place. */
    readonly entries: OutboxEntry[];
    /** Cancels the request that is under way. */
    request: AbortController | null;
    /**
     * Since when the relay has refused every attempt with one of the `REFUSALS`. Meanwhile entries are posted one by
     * one, to find the refused one.
     */
    refusedSince: number | null;
}

/** The session's outbox, made on first use. */
export function outboxOf(engine: EngineContext, sessionId: string): SessionOutbox {
    let outbox = engine.outboxes.get(sessionId);
    if (!outbox) {
        const loop = engine.createLoop(() => flushOutbox(engine, sessionId));
        outbox = { loop, entries: [], request: null, refusedSince: null };
        engine.outboxes.set(sessionId, outbox);
    }
    return outbox;
}

/** Called after each new connection. */
export function flushAllOutboxes(engine: EngineContext): void {
    for (const { loop } of engine.outboxes.values()) loop.invalidate();
}

/** Call it when the session is gone: nothing of it is sent any more. If it comes back, its messages show as not sent. */
export function closeOutbox(engine: EngineContext, sessionId: string): void {
    const outbox = engine.outboxes.get(sessionId);
    outbox?.loop.stop();
    outbox?.request?.abort();
    engine.outboxes.delete(sessionId);
    forgetDelays(engine);
    const waiting = new Set(outbox?.entries.map(({ messageId }) => messageId));
    engine.unsentMessages.giveUp(waiting, t('message.sessionUnknown'), { isInDoubt: true });
    engine.unsentMessages.showAgain(sessionId);
}

/** The command of a session's loop. */
async function flushOutbox(engine: EngineContext, sessionId: string): Promise<void> {
    const outbox = engine.outboxes.get(sessionId);
    if (outbox && outbox.entries.length > 0) {
        await postEntries(engine, sessionId, outbox);
        if (outbox.entries.length > 0) outbox.loop.invalidate();
    }
    maybeStartBackgroundSendWatchdog(engine);
    await disarmIfAllSent(engine);
}

async function postEntries(engine: EngineContext, sessionId: string, outbox: SessionOutbox): Promise<void> {
    const { account } = engine;
    if (!account) throw new Error('Not signed in');
    const batch = outbox.refusedSince === null ? [...outbox.entries] : outbox.entries.slice(0, 1);
    const request = new AbortController();
    outbox.request = request;
    try {
        const stored = await attemptRelayCall(account.server, account.credentials, {
            method: 'POST',
            path: `/v3/sessions/${sessionId}/messages`,
            body: { messages: batch.map(({ localId, content }) => ({ localId, content })) },
            failure: `Failed to send messages for ${sessionId}`,
            read: async (response) => ((await response.json()) as { messages?: StoredMessage[] }).messages ?? [],
            signal: request.signal,
            timeoutMs: POST_TIMEOUT_MS + sizeOf(batch) / SLOWEST_BYTES_PER_MS,
        });
        // Compared one by one, because the list may have changed during the request: entries may have been dropped and
        // newer ones added.
        for (const entry of batch) if (outbox.entries[0] === entry) outbox.entries.shift();
        outbox.refusedSince = null;
        forgetDelays(engine);
        engine.unsentMessages.confirm(new Set(batch.map(({ localId }) => localId)));
        if (engine.outboxes.get(sessionId) === outbox) joinAnswer(engine, sessionId, batch, stored);
    } catch (error) {
        const reason = error instanceof HttpError ? REFUSALS[error.status] : undefined;
        if (!reason) outbox.refusedSince = null;
        else if (giveUpRefused(engine, sessionId, outbox, batch, t(reason))) return;
        if (!request.signal.aborted) maybeStartBackgroundSendWatchdog(engine);
        throw error;
    } finally {
        if (outbox.request === request) outbox.request = null;
    }
}

const sizeOf = (entries: readonly OutboxEntry[]) => entries.reduce((sum, { content }) => sum + content.length, 0);

/**
 * Gives up a message that the relay keeps refusing, so that it shows as not sent and no longer holds up the others.
 * Returns false while the relay may still accept it.
 */
function giveUpRefused(
    engine: EngineContext,
    sessionId: string,
    outbox: SessionOutbox,
    batch: readonly OutboxEntry[],
    reason: string,
): boolean {
    const [entry] = batch;
    if (!entry || outbox.entries[0] !== entry) return false;
    const now = engine.clock.now();
    outbox.refusedSince ??= now;
    if (batch.length > 1 || now - outbox.refusedSince < REFUSAL_LIMIT_MS) return false;
    // Gives up the whole message and not only this entry: the user did not mean to send the text without its picture.
    giveUp(engine, sessionId, new Set([entry.messageId]), reason);
    if (engine.appState !== 'active') void notifyMessageSendFailed(engine);
    return true;
}

interface StoredMessage {
    id: string;
    localId?: string | null;
}

/**
 * The sent messages are already in the transcript and only get the relay's ids. The stream's loop then fetches what
 * else is new.
 */
function joinAnswer(
    engine: EngineContext,
    sessionId: string,
    batch: readonly OutboxEntry[],
    stored: readonly StoredMessage[],
): void {
    if (stored.length === 0) return;
    const shown = new Set(batch.flatMap(({ kind, localId }) => (kind === 'user' ? localId : [])));
    const pairs = stored.flatMap(({ id, localId }) => (localId && shown.has(localId) ? { serverId: id, localId } : []));
    engine.storage.getState().applyUserMessageServerIds(sessionId, pairs);
    engine.streams.of(sessionId).loop.invalidate();
}
