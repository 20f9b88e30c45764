import { random } from '@/platform/random';
import type { NormalizedEvent, NormalizedMessage } from '../transcript/messageTypes';
import type { EngineContext } from './engineContext';
import { enqueueMessages } from './messageQueue';

/** What the relay has not taken yet, over all sessions. */

export function hasPendingOutboxMessages(engine: EngineContext): boolean {
    return [...engine.outboxes.values()].some(({ entries, request }) => request !== null || entries.length > 0);
}

/** Each message shows as not sent from now on, and each transcript says why. */
export function failPendingOutboxMessages(engine: EngineContext, reason: string): void {
    for (const outbox of engine.outboxes.values()) {
        outbox.request?.abort();
        outbox.request = null;
    }
    for (const [sessionId, { entries }] of engine.outboxes) {
        // In place: a flush that is still ending holds this very list.
        const failed = entries.splice(0);
        if (failed.length === 0) continue;
        const now = engine.clock.now();
        const rejections = failed.flatMap(({ kind, localId }) =>
            kind === 'user' ? eventRecord({ type: 'user-message-rejected', ref: localId, reason }, now) : [],
        );
        enqueueMessages(engine, sessionId, [...rejections, eventRecord({ type: 'message', message: reason }, now)]);
    }
}

/** What this app itself has to say in a transcript. */
export function eventRecord(content: NormalizedEvent, createdAt: number): NormalizedMessage {
    return { id: random.uuid(), localId: null, createdAt, role: 'event', isSidechain: false, content };
}
