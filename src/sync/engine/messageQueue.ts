import type { NormalizedMessage } from '../transcript/messageTypes';
import { applyMessages } from './applyMessages';
import type { EngineContext } from './engineContext';
import type { SessionFeed } from './sessionFeeds';

/**
 * Shows what this device itself has to say, at once: a fetch holds the feed's lock for as long as a poor connection
 * takes, and a text that vanished from the composer seems lost until it shows.
 */
export function showOwnMessages(
    engine: EngineContext,
    sessionId: string,
    messages: readonly NormalizedMessage[],
): void {
    if (messages.length > 0) applyMessages(engine, engine.feeds.of(sessionId), messages, 'sync');
}

/** Shows messages that were pushed, in the order of the calls. */
export function enqueueMessages(
    engine: EngineContext,
    sessionId: string,
    messages: readonly NormalizedMessage[],
): void {
    if (messages.length === 0) return;
    const feed = engine.feeds.of(sessionId);
    feed.queue.push(...messages);
    scheduleDrain(engine, feed);
}

/** One drain at a time. What joins the queue while it waits for the lock goes in with the same batch. */
function scheduleDrain(engine: EngineContext, feed: SessionFeed): void {
    if (feed.isDraining) return;
    feed.isDraining = true;
    const drain = () => {
        while (feed.queue.length > 0) {
            const batch = feed.queue;
            feed.queue = [];
            if (engine.feeds.isCurrent(feed)) applyMessages(engine, feed, batch, 'sync');
        }
    };
    feed.lock
        .inLock(drain)
        .catch((error) => console.error(`Failed to apply messages of session ${feed.sessionId}:`, error))
        .finally(() => {
            feed.isDraining = false;
            if (feed.queue.length > 0) scheduleDrain(engine, feed);
        });
}
