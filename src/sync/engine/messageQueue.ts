import type { NormalizedMessage } from '../transcript/messageTypes';
import { applyMessages } from './applyMessages';
import type { EngineContext } from './engineContext';
import type { SessionFeed } from './sessionFeeds';

/** Shows messages that did not come with a page: pushed ones, and this device's own. In the order of the calls. */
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
