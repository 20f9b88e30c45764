import { random } from '@/platform/cryptography/random';
import { ownEntry } from '@/utils/values/ownEntry';
import { messageSortKey, PENDING_SORT_OFFSET } from '../../transcript/messageSortKey';
import type { Message, NormalizedEvent, NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { dropEntries } from '../messages/arrivals';
import { showOwnMessages } from '../messages/messageQueue';
import { reasonLineId, withdrawReasonLine } from './reasonLine';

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
        withdrawReasonLine(engine, sessionId);
        const line = eventRecord({ type: 'message', message: reason }, engine.clock.now());
        showOwnMessages(engine, sessionId, [{ ...line, id: reasonLineId(sessionId) }]);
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
    tellFailures(engine, sessionId);
}

/**
 * Call it whenever a session's newest messages may have come before the user's eyes. What was given up since they looked
 * last moves there: the agent may have worked on for hours, and its place would be far out of sight.
 */
export function tellFailures(engine: EngineContext, sessionId: string): void {
    const { storage, appState, unsentMessages } = engine;
    const { currentViewingSessionId, isViewedSessionCovered } = storage.getState();
    if (appState !== 'active' || currentViewingSessionId !== sessionId || isViewedSessionCovered) return;
    const told = unsentMessages
        .tellGivenUp(sessionId, endOfTranscript(engine, sessionId))
        .map(({ localId: ref, reason = '', pictures = [], toldAt }) =>
            eventRecord(
                { type: 'user-message-rejected', ref, reason, pictures: pictures.map(({ localId }) => localId) },
                toldAt,
            ),
        );
    showOwnMessages(engine, sessionId, told);
}

/** A message that was not sent leaves the transcript with its pictures. Gives what showed them, once. */
export function takeBackMessage(engine: EngineContext, localId: string): Message[] {
    const { storage, unsentMessages } = engine;
    const unsent = unsentMessages.takeBack(localId);
    if (!unsent) return [];
    withdrawReasonLine(engine, unsent.sessionId);
    const localIds = [unsent, ...(unsent.pictures ?? [])].map((record) => record.localId);
    return storage.getState().withdrawMessages(unsent.sessionId, new Set(localIds));
}

/** By the relay's clock, as the answers that are still to come. */
function endOfTranscript({ storage, clock }: EngineContext, sessionId: string): number {
    const { messages = [] } = ownEntry(storage.getState().sessionMessages, sessionId) ?? {};
    const newest = messages.find((message) => messageSortKey(message) < PENDING_SORT_OFFSET);
    return newest ? messageSortKey(newest) + 1 : clock.now();
}

/** What this app itself has to say in a transcript. */
function eventRecord(content: NormalizedEvent, createdAt: number): NormalizedMessage {
    return { id: random.uuid(), localId: null, createdAt, role: 'event', isSidechain: false, content };
}
