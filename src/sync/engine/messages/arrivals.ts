import { retryNow } from '@/utils/async/time';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { forgetDelays } from '../sending/lateMessages';
import type { OutboxEntry } from '../sending/outbox';
import { withdrawReasonLine } from '../sending/reasonLine';
import { clearRetried } from '../sending/retriedMessages';

/**
 * The relay's own copy of a message tells that it has arrived, even if the answer to its sender was lost: then nobody
 * sends it again, nor gives it up.
 */
export function confirmArrivals(
    engine: EngineContext,
    sessionId: string,
    messages: readonly NormalizedMessage[],
): void {
    // Only what comes from the relay has a number.
    const arrived = new Set(messages.flatMap(({ localId, seq }) => (localId && seq !== undefined ? localId : [])));
    if (arrived.size === 0) return;
    confirmMessages(engine, arrived);
    // The loop finds out that there is nothing left to worry about.
    if (dropEntries(engine, sessionId, ({ localId }) => arrived.has(localId))) retryNow();
}

/** The relay has them, by their local ids. */
export function confirmMessages(engine: EngineContext, localIds: ReadonlySet<string>): void {
    const kept = engine.unsentMessages.confirm(localIds);
    for (const { sessionId, reason } of kept) if (reason) withdrawReasonLine(engine, sessionId);
    clearRetried(engine, kept).catch((error) =>
        console.error('Failed to clear a sent message from its composer:', error),
    );
}

/** Takes entries out of the session's outbox, and answers whether there were any. */
export function dropEntries(
    engine: EngineContext,
    sessionId: string,
    isDone: (entry: OutboxEntry) => boolean,
): boolean {
    const outbox = engine.outboxes.get(sessionId);
    if (!outbox?.entries.some(isDone)) return false;
    outbox.entries.splice(0, outbox.entries.length, ...outbox.entries.filter((entry) => !isDone(entry)));
    // What the relay said of these says nothing of the others.
    outbox.refusedSince = null;
    forgetDelays(engine);
    return true;
}
