import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import type { EngineContext } from '../engineContext';
import { applyPage, requestPage } from './messagePages';
import type { SessionStream } from './sessionStreams';

const UNASKED_PAGES = 5;
const BETWEEN_PAGES_MS = 250;

/**
 * Loads the page before the oldest message. Resolves to whether older messages came, and rejects when the request
 * fails.
 */
export async function loadOlderMessages(engine: EngineContext, sessionId: string): Promise<boolean> {
    const stream = engine.streams.of(sessionId);
    const entry = ownEntry(engine.storage.getState().sessionMessages, sessionId);
    if (!hasOlder(stream) || !entry?.hasMoreOlder || entry.isLoadingOlder) return false;
    // Set before the wait for the lock, so that the transcript shows the loading and no second call begins.
    engine.storage.getState().applyOlderMessagesLoading(sessionId, true);
    try {
        return await stream.lock.inLock(() => loadPageBefore(engine, stream));
    } finally {
        engine.storage.getState().applyOlderMessagesLoading(sessionId, false);
    }
}

function hasOlder(stream: SessionStream): stream is SessionStream & { oldestSeq: number } {
    return stream.oldestSeq !== undefined && stream.oldestSeq > 1;
}

async function loadPageBefore(engine: EngineContext, stream: SessionStream): Promise<boolean> {
    const { sessionId } = stream;
    if (!engine.streams.isCurrent(stream) || !hasOlder(stream)) return false;
    const encryption = engine.account?.encryption.getSessionEncryption(sessionId);
    if (!encryption) {
        log.log(`💬 loadOlderMessages: encryption not ready for ${sessionId}`);
        throw new Error(`Session encryption not ready for ${sessionId}`);
    }
    const before = stream.oldestSeq;
    const failure = `Failed to load older messages for ${sessionId}`;
    const page = await requestPage(engine, sessionId, { before, failure });
    await applyPage(engine, stream, encryption, page, 'history');
    if (!engine.streams.isCurrent(stream)) return false;
    const oldest = page.messages[0]?.seq ?? before;
    const progressed = oldest < before;
    if (progressed) stream.oldestSeq = oldest;
    engine.storage.getState().applyOlderMessagesPagination(sessionId, { hasMore: page.hasMore && progressed });
    return progressed;
}

/** Loads a few older pages of an opened session in advance, so that the first scroll up finds them. */
export async function prefetchOlderMessages(engine: EngineContext, stream: SessionStream): Promise<void> {
    if (!stream.wasOpened || stream.isPrefetching) return;
    stream.isPrefetching = true;
    try {
        while (stream.prefetchedPages < UNASKED_PAGES && hasOlder(stream) && engine.streams.isCurrent(stream)) {
            const hasMore = ownEntry(engine.storage.getState().sessionMessages, stream.sessionId)?.hasMoreOlder;
            if (!hasMore || !engine.account?.encryption.getSessionEncryption(stream.sessionId)) return;
            stream.prefetchedPages++;
            await loadOlderMessages(engine, stream.sessionId);
            // The pause lets others take the stream's lock between two pages.
            await engine.timers.pause(BETWEEN_PAGES_MS);
        }
    } catch (error) {
        const { sessionId } = stream;
        log.log(`💬 prefetchOlderMessagesInBackground: error for ${sessionId}, stopping: ${String(error)}`);
    } finally {
        stream.isPrefetching = false;
    }
}
