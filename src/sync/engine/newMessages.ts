/*
 * Brings a session's transcript up to date at its newest end. A feed without `lastSeq` gets the
 * newest page; any other gets the pages that follow that number, until the relay reports no more.
 * Both paths run under the feed's lock and move `lastSeq` only after `applyPage` has finished, so
 * a page that failed is asked for again by the next run. The session can go away during a wait,
 * which is why the feed is checked again afterwards.
 */
import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { log } from '@/log';
import { HttpError } from '@/utils/httpError';
import type { EngineContext } from './engineContext';
import { applyPage, NEWEST_PAGE, requestPage } from './messagePages';
import { prefetchOlderMessages } from './olderMessages';
import type { SessionFeed } from './sessionFeeds';
import { showLeftMessages } from './unsentMessages';

/** The command of a feed's loop: brings everything that the session's transcript lacks at its newest end. */
export async function fetchMessages(engine: EngineContext, feed: SessionFeed): Promise<void> {
    const { sessionId } = feed;
    const isHeld = () => engine.feeds.isCurrent(feed) && engine.storage.getState().sessions[sessionId] !== undefined;

    // True means that the preload has applied the newest page and marked the messages as loaded,
    // so only older pages are left to fetch. False or undefined falls through to an ordinary
    // fetch.
    if (await engine.preloader.take(sessionId)) {
        void prefetchOlderMessages(engine, feed);
        return;
    }
    if (!engine.account || !isHeld()) return;
    log.log(`💬 fetchMessages starting for session ${sessionId} - acquiring lock`);
    const fetching = feed.lock.inLock(async () => {
        // The session may have been deleted during the wait for the lock.
        if (!isHeld()) return;
        const encryption = engine.account?.encryption.getSessionEncryption(sessionId);
        if (!encryption) {
            log.log(`💬 fetchMessages: Session encryption not ready for ${sessionId}, will retry`);
            throw new Error(`Session encryption not ready for ${sessionId}`);
        }
        if (feed.lastSeq === undefined) await fetchNewestPage(engine, feed, encryption);
        else await fetchForward(engine, feed, encryption, feed.lastSeq);
        feed.isMissing = false;
        if (!isHeld()) return;
        engine.storage.getState().applyMessagesLoaded(sessionId);
        log.log(`💬 fetchMessages completed for session ${sessionId}`);
        void prefetchOlderMessages(engine, feed);
    });
    await fetching.catch((error) => {
        // Only the first 404 in a row asks for the session list. The flag keeps repeated failures
        // from asking again, and a fetch that succeeds clears it.
        if (error instanceof HttpError && error.status === 404 && !feed.isMissing) {
            feed.isMissing = true;
            engine.loops.sessions.invalidate();
        }
        throw error;
    });
}

/** With a signal it is a preload, which fails as soon as nobody wants it any more. Needs the feed's lock. */
export async function fetchNewestPage(
    engine: EngineContext,
    feed: SessionFeed,
    encryption: SessionEncryption,
    signal?: AbortSignal,
): Promise<void> {
    const { sessionId } = feed;
    const failure = `Failed to fetch initial page for ${sessionId}`;
    const page = await requestPage(engine, sessionId, { before: NEWEST_PAGE, failure, signal });
    await applyPage(engine, feed, encryption, page, signal ? { preload: signal } : 'sync');
    if (!engine.feeds.isCurrent(feed)) return;
    const { messages, hasMore } = page;
    // An empty session gets 0 rather than undefined, so the next run goes forward from 0 instead
    // of taking the newest-page path again.
    feed.lastSeq = messages.at(-1)?.seq ?? 0;
    if (messages[0]) feed.oldestSeq = messages[0].seq;
    const { applyMessagesLoaded, applyOlderMessagesPagination } = engine.storage.getState();
    applyMessagesLoaded(sessionId);
    applyOlderMessagesPagination(sessionId, { hasMore: hasMore && messages.length > 0 });
    void showLeftMessages(engine, sessionId);
}

async function fetchForward(
    engine: EngineContext,
    feed: SessionFeed,
    encryption: SessionEncryption,
    lastSeq: number,
): Promise<void> {
    const { sessionId } = feed;
    for (let after = lastSeq; ; ) {
        const page = await requestPage(engine, sessionId, { after, failure: `Failed to forward-sync ${sessionId}` });
        await applyPage(engine, feed, encryption, page, 'sync');
        if (!engine.feeds.isCurrent(feed)) return;
        // With `after` at 40 and a page that ends at 90, the next request starts after 90. An
        // empty page leaves 40, which ends the loop below even if `hasMore` is set.
        const highest = Math.max(after, page.messages.at(-1)?.seq ?? 0);
        // The socket may have brought newer ones meanwhile.
        feed.lastSeq = Math.max(feed.lastSeq ?? 0, highest);
        if (!page.hasMore) return;
        if (highest === after) {
            log.log(`💬 fetchForwardSince: pagination stalled for ${sessionId}, stopping to avoid infinite loop`);
            return;
        }
        after = highest;
    }
}
