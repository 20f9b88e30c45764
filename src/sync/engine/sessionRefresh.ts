import type { EngineContext } from './engineContext';
import type { SessionFeed } from './sessionFeeds';
import { touchSession } from './sessionWrites';

const CHECK_AFTER_MS = 2_000;

/** Fetches what a session's transcript lacks, and the state of its working copy. */
export function refreshSessionData(engine: EngineContext, sessionId: string): void {
    engine.feeds.of(sessionId).loop.invalidate();
    engine.operations.gitStatus.getSync(sessionId).invalidate();
}

/**
 * The same a moment later. An agent at work writes many records a second: the lists learn of them together, and one look
 * finds whatever the socket did not bring.
 */
export function refreshSessionDataSoon(engine: EngineContext, sessionId: string): void {
    const feed = engine.feeds.of(sessionId);
    if (feed.isCheckDue) return;
    feed.isCheckDue = true;
    engine.timers.after(CHECK_AFTER_MS, () => check(engine, feed));
}

/** While the phone is in a pocket, an agent may work for hours. What nobody sees waits for the return. */
function check(engine: EngineContext, feed: SessionFeed): void {
    if (!feed.isCheckDue || engine.appState !== 'active' || !engine.feeds.isCurrent(feed)) return;
    feed.isCheckDue = false;
    touchSession(engine, feed);
    refreshSessionData(engine, feed.sessionId);
}

export function makeDueChecks(engine: EngineContext): void {
    for (const feed of engine.feeds.all()) check(engine, feed);
}

/**
 * Somebody speaks of a session that is not known here, or whose keys are not. The list is asked for once per session:
 * if that does not bring it, each further message would ask in vain.
 */
export function requestUnknownSession(engine: EngineContext, sessionId: string): void {
    if (engine.requestedSessionIds.has(sessionId)) return;
    console.error(`Session ${sessionId} not found after sync`);
    engine.requestedSessionIds.add(sessionId);
    engine.loops.sessions.invalidate();
}
