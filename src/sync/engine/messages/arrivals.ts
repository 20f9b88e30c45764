import { retryNow } from '@/utils/time';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';

/**
 * The relay's own copy of a message tells that it has arrived, even if the answer to its sender was lost: then nobody
 * sends it again, nor gives it up.
 */
export function confirmArrivals(
    { outboxes, unsentMessages }: EngineContext,
    sessionId: string,
    messages: readonly NormalizedMessage[],
): void {
    // Only what comes from the relay has a number.
    const arrived = new Set(messages.flatMap(({ localId, seq }) => (localId && seq !== undefined ? localId : [])));
    if (arrived.size === 0) return;
    unsentMessages.confirm(arrived);
    const entries = outboxes.get(sessionId)?.entries ?? [];
    const left = entries.filter(({ localId }) => !arrived.has(localId));
    if (left.length === entries.length) return;
    entries.splice(0, entries.length, ...left);
    // The loop finds out that there is nothing left to worry about.
    retryNow();
}
