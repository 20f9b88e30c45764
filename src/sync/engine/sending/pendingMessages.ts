import { random } from '@/platform/cryptography/random';
import type { NormalizedEvent, NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { dropEntries } from '../messages/arrivals';
import { showOwnMessages } from '../messages/messageQueue';

/** What the relay has not taken yet, over all sessions. */

export function hasPendingOutboxMessages({ outboxes }: EngineContext): boolean {
    return [...outboxes.values()].some(({ entries }) => entries.length > 0);
}

/** Each message shows as not sent from now on, and each transcript says why. */
export function failPendingOutboxMessages(engine: EngineContext, reason: string): void {
    for (const [sessionId, { entries, request }] of engine.outboxes) {
        request?.abort();
        if (entries.length === 0) continue;
        giveUp(engine, sessionId, new Set(entries.map(({ messageId }) => messageId)), reason);
        showOwnMessages(engine, sessionId, [eventRecord({ type: 'message', message: reason }, engine.clock.now())]);
    }
}

/**
 * The one way in which messages are given up, by their local ids: they leave the outbox with their pictures, show as
 * not sent, and their stored copies learn why.
 */
export function giveUp(
    engine: EngineContext,
    sessionId: string,
    localIds: ReadonlySet<string>,
    reason: string,
    at = engine.clock.now(),
): void {
    dropEntries(engine, sessionId, ({ messageId }) => localIds.has(messageId));
    const rejection = (ref: string) => eventRecord({ type: 'user-message-rejected', ref, reason }, at);
    showOwnMessages(engine, sessionId, [...localIds].map(rejection));
    // A transcript that has begun to load misses nothing that comes later.
    const isInDoubt = engine.streams.of(sessionId).lastSeq === undefined;
    engine.unsentMessages.giveUp(localIds, reason, { isInDoubt });
    forgetSeenFailures(engine, sessionId);
}

/** Call it whenever a message that was given up may have come before its writer's eyes. */
export function forgetSeenFailures({ storage, appState, unsentMessages }: EngineContext, sessionId: string): void {
    const isSeen = appState === 'active' && storage.getState().currentViewingSessionId === sessionId;
    if (isSeen) unsentMessages.forgetSeen(sessionId);
}

/** What this app itself has to say in a transcript. */
function eventRecord(content: NormalizedEvent, createdAt: number): NormalizedMessage {
    return { id: random.uuid(), localId: null, createdAt, role: 'event', isSidechain: false, content };
}
