import { random } from '@/platform/cryptography/random';
import { ownEntry } from '@/utils/values/ownEntry';
import { messageSortKey, UNSENT_SORT_OFFSET } from '../../transcript/messageSortKey';
import type { Message, NormalizedEvent, NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { dropEntries } from '../messages/arrivals';
import { showOwnMessages } from '../messages/messageQueue';
import { reasonLineId, withdrawReasonLine } from './reasonLine';

/** The messages of all sessions that the relay has not accepted yet. */

export function hasPendingOutboxMessages({ outboxes }: EngineContext): boolean {
    return [...outboxes.values()].some(({ entries }) => entries.length > 0);
}

/** Gives up every waiting message. Each shows as not sent from then on, and each transcript says why. */
export function failPendingOutboxMessages(engine: EngineContext, reason: string): void {
    for (const [sessionId, { entries, request }] of engine.outboxes) {
        request?.abort();
        if (entries.length === 0) continue;
        giveUp(engine, sessionId, new Set(entries.map(({ messageId }) => messageId)), reason);
        withdrawReasonLine(engine, sessionId);
        const line = eventRecord({ type: 'message', message: reason }, endOfTranscript(engine, sessionId));
        showOwnMessages(engine, sessionId, [{ ...line, id: reasonLineId(sessionId) }]);
    }
}

/**
 * Gives up messages by their local ids: they leave the outbox with their pictures and show as not sent, and the reason
 * is stored with them. Every way of giving up a message ends here.
 */
export function giveUp(
    engine: EngineContext,
    sessionId: string,
    localIds: ReadonlySet<string>,
    reason: string,
    writtenAt = Number.POSITIVE_INFINITY,
): void {
    // The clock of this device may be ahead, and then later messages would stand above this one.
    const at = Math.min(writtenAt, endOfTranscript(engine, sessionId));
    dropEntries(engine, sessionId, ({ messageId }) => localIds.has(messageId));
    const rejection = (ref: string) => eventRecord({ type: 'user-message-rejected', ref, reason }, at);
    showOwnMessages(engine, sessionId, [...localIds].map(rejection));
    // Once its newest page is loaded, a transcript gets every later message, so this one would show if it had arrived
    // after all. Before that, nobody knows.
    const isInDoubt = engine.streams.of(sessionId).lastSeq === undefined;
    engine.unsentMessages.giveUp(localIds, reason, { isInDoubt });
    tellFailures(engine, sessionId);
}

/**
 * Moves messages that were given up since the user last looked to the end of the transcript: the agent may have worked
 * on for hours, and their old place would be far out of sight. Call it whenever a session's newest messages may have
 * come into view.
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

/**
 * Takes a message that was not sent out of the transcript, with its pictures. Returns what had shown them, and nothing
 * if called again.
 */
export function takeBackMessage(engine: EngineContext, localId: string): Message[] {
    const { storage, unsentMessages } = engine;
    const unsent = unsentMessages.takeBack(localId);
    if (!unsent) return [];
    withdrawReasonLine(engine, unsent.sessionId);
    const localIds = [unsent, ...(unsent.pictures ?? [])].map((record) => record.localId);
    return storage.getState().withdrawMessages(unsent.sessionId, new Set(localIds));
}

/**
 * The time just after the transcript's newest message. It is the relay's time, because the next messages are sorted by
 * that. While no message is loaded, the session's own time stands for it.
 */
function endOfTranscript({ storage, clock }: EngineContext, sessionId: string): number {
    const { sessions, sessionMessages } = storage.getState();
    const { messages = [] } = ownEntry(sessionMessages, sessionId) ?? {};
    const newest = messages.find((message) => messageSortKey(message) < UNSENT_SORT_OFFSET);
    return (newest ? messageSortKey(newest) : (ownEntry(sessions, sessionId)?.updatedAt ?? clock.now())) + 1;
}

/** An event that the app itself adds to a transcript. */
function eventRecord(content: NormalizedEvent, createdAt: number): NormalizedMessage {
    return { id: random.uuid(), localId: null, createdAt, role: 'event', isSidechain: false, content };
}
