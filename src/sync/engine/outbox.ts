import type { InvalidateSync } from '@/utils/sync';
import type { EngineContext } from './engineContext';

/**
 * What waits to be posted, per session. Sending appends entries and wakes the session's loop, whose command is
 * `flushOutbox`: one request for the whole list. After a successful one, `engine.feeds.of(id).loop.invalidate()` fetches
 * what came of it. A failure line enters the transcript through `enqueueMessages` of `messageQueue`.
 * The requests are single attempts (`attemptRelayCall`), because the loop tries again.
 */

export interface OutboxEntry {
    kind: 'user' | 'attachment';
    /** The relay stores a record with a known one only once. */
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

export async function flushOutbox(_engine: EngineContext, _sessionId: string): Promise<void> {}

/** Called after each new connection. */
export function flushAllOutboxes(engine: EngineContext): void {
    for (const { loop } of engine.outboxes.values()) loop.invalidate();
}

/** The session was deleted. */
export function forgetOutbox(engine: EngineContext, sessionId: string): void {
    engine.outboxes.get(sessionId)?.loop.stop();
    engine.outboxes.delete(sessionId);
}

export function hasPendingOutboxMessages(engine: EngineContext): boolean {
    return [...engine.outboxes.values()].some(({ entries, request }) => request !== null || entries.length > 0);
}
