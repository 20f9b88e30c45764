import { log } from '@/log';
import type { EngineContext } from './engineContext';
import { applyPage, requestPage } from './messagePages';
import type { SessionFeed } from './sessionFeeds';

const UNASKED_PAGES = 5;
const BETWEEN_PAGES_MS = 250;

/** Loads the page before the oldest message. Answers whether older messages came; fails when the request does. */
export async function loadOlderMessages(engine: EngineContext, sessionId: string): Promise<boolean> {
    const feed = engine.feeds.of(sessionId);
    const entry = engine.storage.getState().sessionMessages[sessionId];
    if (!hasOlder(feed) || !entry?.hasMoreOlder || entry.isLoadingOlder) return false;
    // Before the wait for the lock: the transcript shows that it loads, and nobody asks twice.
    engine.storage.getState().applyOlderMessagesLoading(sessionId, true);
    try {
        return await feed.lock.inLock(() => loadPageBefore(engine, feed));
    } finally {
        engine.storage.getState().applyOlderMessagesLoading(sessionId, false);
    }
}

function hasOlder(feed: SessionFeed): feed is SessionFeed & { oldestSeq: number } {
    return feed.oldestSeq !== undefined && feed.oldestSeq > 1;
}

async function loadPageBefore(engine: EngineContext, feed: SessionFeed): Promise<boolean> {
    const { sessionId } = feed;
    if (!engine.feeds.isCurrent(feed) || !hasOlder(feed)) return false;
    const encryption = engine.account?.encryption.getSessionEncryption(sessionId);
    if (!encryption) {
        log.log(`💬 loadOlderMessages: encryption not ready for ${sessionId}`);
        throw new Error(`Session encryption not ready for ${sessionId}`);
    }
    const before = feed.oldestSeq;
    const failure = `Failed to load older messages for ${sessionId}`;
    const page = await requestPage(engine, sessionId, { before, failure });
    await applyPage(engine, feed, encryption, page, 'history');
    if (!engine.feeds.isCurrent(feed)) return false;
    const oldest = page.messages[0]?.seq ?? before;
    const progressed = oldest < before;
    if (progressed) feed.oldestSeq = oldest;
    engine.storage.getState().applyOlderMessagesPagination(sessionId, { hasMore: page.hasMore && progressed });
    return progressed;
}

/** So that the first scroll up finds something. Only a few pages of the sessions that the user opens. */
export async function prefetchOlderMessages(engine: EngineContext, feed: SessionFeed): Promise<void> {
    if (!feed.wasOpened || feed.isPrefetching) return;
    feed.isPrefetching = true;
    try {
        while (feed.prefetchedPages < UNASKED_PAGES && hasOlder(feed) && engine.feeds.isCurrent(feed)) {
            const hasMore = engine.storage.getState().sessionMessages[feed.sessionId]?.hasMoreOlder;
            if (!hasMore || !engine.account?.encryption.getSessionEncryption(feed.sessionId)) return;
            feed.prefetchedPages++;
            await loadOlderMessages(engine, feed.sessionId);
            // Whoever waits for the lock comes in between.
            await engine.timers.pause(BETWEEN_PAGES_MS);
        }
    } catch (error) {
        const { sessionId } = feed;
        log.log(`💬 prefetchOlderMessagesInBackground: error for ${sessionId}, stopping: ${String(error)}`);
    } finally {
        feed.isPrefetching = false;
    }
}
