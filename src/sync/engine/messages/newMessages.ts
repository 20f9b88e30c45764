/*
 * Brings a session's transcript up to date over HTTP and records in the SessionStream how far it
 * reaches. A load that the preloader has already done is used first; otherwise the fetch runs
 * under the stream's lock, from the newest page if nothing was loaded yet, else forward from
 * lastSeq. The stream can be replaced or the session removed during each wait, so both are checked
 * again afterwards. Plan mode and prefetching start unawaited once the messages are in, and
 * messages left over from sending are settled last.
 */
import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { log } from '@/log';
import { HttpError } from '@/utils/errors/httpError';
import { ownEntry } from '@/utils/values/ownEntry';
import type { EngineContext } from '../engineContext';
import { listPosted, settleLeftMessages } from '../sending/leftMessages';
import { applyPage, NEWEST_PAGE, requestPage } from './messagePages';
import { prefetchOlderMessages } from './olderMessages';
import { activatePreloadedPlanMode } from './planMode';
import { isInDoubt, type SessionStream } from './sessionStreams';

/** The command of a stream's loop: fetches all messages that are newer than the session's transcript. */
export async function fetchMessages(engine: EngineContext, stream: SessionStream): Promise<void> {
    const { sessionId } = stream;
    const isHeld = () =>
        engine.streams.isCurrent(stream) && ownEntry(engine.storage.getState().sessions, sessionId) !== undefined;

    // Listed before the first await, so that settleLeftMessages judges what was posted before this
    // fetch and not what was posted during it.
    const posted = listPosted(engine, sessionId);
    if (await engine.preloader.take(sessionId)) {
        void activatePreloadedPlanMode(engine, stream);
        void prefetchOlderMessages(engine, stream);
        return settleLeftMessages(engine, stream, posted);
    }
    if (!engine.account || !isHeld()) return;
    log.log(`💬 fetchMessages starting for session ${sessionId} - acquiring lock`);
    const fetching = stream.lock.inLock(async () => {
        // Waiting for the lock may have taken long, so the earlier check no longer counts.
        if (!isHeld()) return;
        const encryption = engine.account?.encryption.getSessionEncryption(sessionId);
        if (!encryption) {
            log.log(`💬 fetchMessages: Session encryption not ready for ${sessionId}, will retry`);
            throw new Error(`Session encryption not ready for ${sessionId}`);
        }
        // An empty transcript has lastSeq 0, not undefined, and so goes forward from 0.
        if (stream.lastSeq === undefined) await fetchNewestPage(engine, stream, encryption);
        else await fetchForward(engine, stream, encryption, stream.lastSeq);
        // The stream's transcript no longer matches the relay's, so it is not reported as loaded.
        // The return leaves only the locked callback; the left messages are still settled below.
        if (stream.hasLostMessages) {
            engine.loops.sessions.invalidate();
            return;
        }
        stream.isMissing = false;
        stream.hasFailed = false;
        if (!isHeld()) return;
        engine.storage.getState().applyMessagesLoaded(sessionId);
        log.log(`💬 fetchMessages completed for session ${sessionId}`);
        void activatePreloadedPlanMode(engine, stream);
        void prefetchOlderMessages(engine, stream);
    });
    await fetching.catch((error) => {
        stream.hasFailed = true;
        // Only the first 404 refreshes the session list. isMissing stays set until a fetch
        // succeeds, so repeated 404s do not refresh it again and again.
        if (error instanceof HttpError && error.status === 404 && !stream.isMissing) {
            stream.isMissing = true;
            engine.loops.sessions.invalidate();
        }
        // Rethrown so that the caller learns of the failure; the left messages are then not
        // settled.
        throw error;
    });
    await settleLeftMessages(engine, stream, posted);
}

/**
 * Loads the newest page. With a signal this is a preload, which rejects once the signal aborts. The caller has to hold
 * the stream's lock.
 */
export async function fetchNewestPage(
    engine: EngineContext,
    stream: SessionStream,
    encryption: SessionEncryption,
    signal?: AbortSignal,
): Promise<void> {
    const { sessionId } = stream;
    // Read before the request: if the connection changes meanwhile, checkedAt keeps the older
    // count.
    const { connectionCount } = engine;
    const failure = `Failed to fetch initial page for ${sessionId}`;
    const page = await requestPage(engine, sessionId, { before: NEWEST_PAGE, failure, signal });
    await applyPage(engine, stream, encryption, page, signal ? { preload: signal } : 'page');
    if (!engine.streams.isCurrent(stream)) return;
    const { messages, hasMore } = page;
    // Pages run from old to new. An empty one sets 0, which marks the first load as done, and
    // leaves oldestSeq unset, so nothing older is asked for.
    stream.lastSeq = messages.at(-1)?.seq ?? 0;
    stream.lastId = messages.at(-1)?.id;
    stream.checkedAt = connectionCount;
    if (messages[0]) stream.oldestSeq = messages[0].seq;
    const { applyMessagesLoaded, applyOlderMessagesPagination } = engine.storage.getState();
    applyMessagesLoaded(sessionId);
    applyOlderMessagesPagination(sessionId, { hasMore: hasMore && messages.length > 0 });
}

async function fetchForward(
    engine: EngineContext,
    stream: SessionStream,
    encryption: SessionEncryption,
    lastSeq: number,
): Promise<void> {
    // Read before any request, because a push may move the stream's lastId on while lastSeq here
    // stays.
    const { sessionId, lastId } = stream;
    const { connectionCount } = engine;
    // The relay may have been restored from a backup, which nobody can rule out without a connection. Then the page
    // begins with the last known message, to see whether the relay still has it.
    const isDoubtful = isInDoubt(engine, stream) || engine.storage.getState().socketStatus !== 'connected';
    // With lastSeq 40 in doubt, the first request asks for what follows 39, so message 40 should
    // come first. With lastSeq 0 there is nothing to compare.
    for (let after = isDoubtful && lastSeq > 0 ? lastSeq - 1 : lastSeq; ; ) {
        const page = await requestPage(engine, sessionId, { after, failure: `Failed to forward-sync ${sessionId}` });
        if (after < lastSeq) {
            // shift also takes the known message off the page, so it is not applied twice. An
            // empty page gives undefined and counts as lost too.
            stream.hasLostMessages = page.messages.shift()?.id !== lastId;
            if (stream.hasLostMessages) return;
            stream.checkedAt = connectionCount;
            after = lastSeq;
        }
        await applyPage(engine, stream, encryption, page, 'page');
        if (!engine.streams.isCurrent(stream)) return;
        const newest = page.messages.at(-1);
        const highest = Math.max(after, newest?.seq ?? 0);
        // The socket may have brought newer messages meanwhile.
        if (newest && newest.seq > (stream.lastSeq ?? 0)) {
            stream.lastSeq = newest.seq;
            stream.lastId = newest.id;
        }
        if (!page.hasMore) return;
        // A page that claims more but brings nothing higher would be requested forever.
        if (highest === after) {
            log.log(`💬 fetchForwardSince: pagination stalled for ${sessionId}, stopping to avoid infinite loop`);
            return;
        }
        after = highest;
    }
}
