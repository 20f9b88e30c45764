import { retryNow } from '@/utils/async/time';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { forgetDelays } from '../sending/lateMessages';
import type { OutboxEntry } from '../sending/outbox';
import { withdrawReasonLine } from '../sending/reasonLine';
import { clearRetried } from '../sending/retriedMessages';

/**
 * Once the relay sends back a message of this device, the message has arrived, even if the answer to its post was lost.
 * From then on it is neither sent again nor given up.
 */
export function confirmArrivals(
    engine: EngineContext,
    sessionId: string,
    messages: readonly NormalizedMessage[],
): void {
    // Only messages from the relay have a number.
    const arrived = new Set(messages.flatMap(({ localId, seq }) => (localId && seq !== undefined ? localId : [])));
    if (arrived.size === 0) return;
    confirmMessages(engine, arrived);
    // The send loop may be pausing before its next attempt. Woken now, it finds that nothing is left to send.
    if (dropEntries(engine, sessionId, ({ localId }) => arrived.has(localId))) retryNow();
}

/** Call it when the relay has the messages with these local ids. */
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
    // The relay may have refused one of the dropped entries, which says nothing about the others.
    outbox.refusedSince = null;
    forgetDelays(engine);
    return true;
}
