import type { NormalizedMessage } from '../../transcript/messageTypes';
import type { EngineContext } from '../engineContext';
import { applyMessages } from './applyMessages';
import { followPlanMode } from './planMode';
import type { SessionStream } from './sessionStreams';

/**
 * Shows messages of this device at once, without waiting for the stream's lock: on a poor connection a fetch holds it
 * for long, and a text that has left the composer would seem lost until it shows.
 */
export function showOwnMessages(
    engine: EngineContext,
    sessionId: string,
    messages: readonly NormalizedMessage[],
): void {
    if (messages.length > 0) applyMessages(engine, engine.streams.of(sessionId), messages, 'push');
}

/** Shows messages that were pushed, in the order of the calls. */
export function enqueueMessages(
    engine: EngineContext,
    sessionId: string,
    messages: readonly NormalizedMessage[],
): void {
    if (messages.length === 0) return;
    const stream = engine.streams.of(sessionId);
    stream.queue.push(...messages);
    scheduleDrain(engine, stream);
}

/**
 * Only one drain runs at a time. Messages that are queued while it waits for the lock are applied in the same batch.
 */
function scheduleDrain(engine: EngineContext, stream: SessionStream): void {
    if (stream.isDraining) return;
    stream.isDraining = true;
    const drain = () => {
        while (stream.queue.length > 0) {
            const batch = stream.queue;
            stream.queue = [];
            if (!engine.streams.isCurrent(stream)) continue;
            applyMessages(engine, stream, batch, 'push');
            followPlanMode(engine, stream);
        }
    };
    stream.lock
        .inLock(drain)
        .catch((error) => console.error(`Failed to apply messages of session ${stream.sessionId}:`, error))
        .finally(() => {
            stream.isDraining = false;
            if (stream.queue.length > 0) scheduleDrain(engine, stream);
        });
}
