import type { InvalidateSync } from '@/utils/sync';
import { attemptRelayCall } from '../relay/relayCall';
import { getServerUrl } from '../relay/serverConfig';
import type { EngineContext } from './engineContext';
import { hasPendingOutboxMessages } from './pendingMessages';
import { disarmSendWatchdog, maybeStartBackgroundSendWatchdog } from './sendWatchdog';

/**
 * What waits to be posted, per session. Sending appends entries and wakes the session's loop, which posts the whole
 * list at once. A failed post is tried again with the same entries for as long as the app is on the screen.
 */

export interface OutboxEntry {
    kind: 'user' | 'attachment';
    /** The relay stores a record with a known one only once, so posting again after a lost answer does no harm. */
    localId: string;
    /** Sealed with the session's key, in base64. */
    content: string;
}

export interface SessionOutbox {
    readonly loop: InvalidateSync;
    /** A running flush works on this very list: change it in place. */
    readonly entries: OutboxEntry[];
    /** Cancels the request that is under way. */
    request: AbortController | null;
}

/** The session's outbox, made on first use. */
export function outboxOf(engine: EngineContext, sessionId: string): SessionOutbox {
    let outbox = engine.outboxes.get(sessionId);
    if (!outbox) {
        outbox = { loop: engine.createLoop(() => flushOutbox(engine, sessionId)), entries: [], request: null };
        engine.outboxes.set(sessionId, outbox);
    }
    return outbox;
}

/** Called after each new connection. */
export function flushAllOutboxes(engine: EngineContext): void {
    for (const { loop } of engine.outboxes.values()) loop.invalidate();
}

/** The session was deleted. */
export function forgetOutbox(engine: EngineContext, sessionId: string): void {
    const outbox = engine.outboxes.get(sessionId);
    outbox?.loop.stop();
    outbox?.request?.abort();
    engine.outboxes.delete(sessionId);
    engine.unsentMessages.forgetSession(sessionId);
}

/** The command of a session's loop. */
export async function flushOutbox(engine: EngineContext, sessionId: string): Promise<void> {
    const outbox = engine.outboxes.get(sessionId);
    if (outbox && outbox.entries.length > 0) await postEntries(engine, sessionId, outbox);
    if (hasPendingOutboxMessages(engine)) maybeStartBackgroundSendWatchdog(engine);
    else await disarmSendWatchdog(engine);
}

async function postEntries(engine: EngineContext, sessionId: string, outbox: SessionOutbox): Promise<void> {
    const { account } = engine;
    if (!account) throw new Error('Not signed in');
    const batch = [...outbox.entries];
    const request = new AbortController();
    outbox.request = request;
    try {
        const stored = await attemptRelayCall(getServerUrl(), account.credentials, {
            method: 'POST',
            path: `/v3/sessions/${sessionId}/messages`,
            body: { messages: batch.map(({ localId, content }) => ({ localId, content })) },
            failure: `Failed to send messages for ${sessionId}`,
            read: async (response) => ((await response.json()) as { messages?: StoredMessage[] }).messages ?? [],
            signal: request.signal,
        });
        // One by one: the list may have been emptied meanwhile, and hold newer entries.
        for (const entry of batch) if (outbox.entries[0] === entry) outbox.entries.shift();
        engine.unsentMessages.settle(sessionId, outbox.entries);
        if (engine.outboxes.get(sessionId) === outbox) joinAnswer(engine, sessionId, batch, stored);
    } catch (error) {
        if (!request.signal.aborted) maybeStartBackgroundSendWatchdog(engine);
        throw error;
    } finally {
        if (outbox.request === request) outbox.request = null;
    }
}

interface StoredMessage {
    id: string;
    localId?: string | null;
}

/** The messages show already: they only learn their ids. What came of them, the session's feed fetches. */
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
    engine.feeds.of(sessionId).loop.invalidate();
}
