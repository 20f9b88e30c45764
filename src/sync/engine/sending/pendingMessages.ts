import { random } from '@/platform/random';
import type { NormalizedEvent, NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { showOwnMessages } from '../messages/messageQueue';

/** What the relay has not taken yet, over all sessions. */

export function hasPendingOutboxMessages({ outboxes }: EngineContext): boolean {
    return [...outboxes.values()].some(({ entries }) => entries.length > 0);
}

/** Each message shows as not sent from now on, and each transcript says why. */
export function failPendingOutboxMessages(engine: EngineContext, reason: string): void {
    for (const [sessionId, { entries, request }] of engine.outboxes) {
        request?.abort();
        // In place: a flush that is still ending holds this very list.
        const failed = entries.splice(0);
        if (failed.length === 0) continue;
        const now = engine.clock.now();
        const rejections = failed.flatMap(({ kind, localId }) =>
            kind === 'user' ? rejectionRecord(localId, reason, now) : [],
        );
        showOwnMessages(engine, sessionId, [...rejections, eventRecord({ type: 'message', message: reason }, now)]);
    }
}

/** Lets a message show as not sent. */
export function rejectionRecord(localId: string, reason: string, createdAt: number): NormalizedMessage {
    return eventRecord({ type: 'user-message-rejected', ref: localId, reason }, createdAt);
}

/** What this app itself has to say in a transcript. */
function eventRecord(content: NormalizedEvent, createdAt: number): NormalizedMessage {
    return { id: random.uuid(), localId: null, createdAt, role: 'event', isSidechain: false, content };
}
