import type { EngineContext } from '../engineContext';
import type { SessionStream } from '../messages/sessionStreams';
import { touchSession } from '../sessionWrites';

const CHECK_AFTER_MS = 2_000;
/** However much an agent writes, what nobody sees is not asked for more often. */
const UNSEEN_REFRESH_MS = 60_000;

/** Fetches what a session's transcript lacks, and the state of its working copy. */
export function refreshSessionData(engine: EngineContext, sessionId: string): void {
    const stream = engine.streams.of(sessionId);
    stream.cancelRefresh?.();
    stream.cancelRefresh = undefined;
    stream.refreshedAt = engine.clock.now();
    stream.loop.invalidate();
    engine.operations.gitStatus.getSync(sessionId).invalidate();
}

/** Resolves to whether the session's record and transcript are now as the relay has them. */
export async function bringUpToDate({ loops, streams }: EngineContext, sessionId: string): Promise<boolean> {
    await loops.sessions.invalidateAndAwait();
    const stream = streams.of(sessionId);
    await stream.loop.invalidateAndAwait();
    return !stream.hasFailed;
}

/**
 * Somebody has the session, or the review of its changes, before their eyes. A screen that is only covered by another
 * one of its session counts.
 */
export function isOnScreen({ appState, storage, openReviews }: EngineContext, sessionId: string): boolean {
    if (appState !== 'active') return false;
    if (storage.getState().currentViewingSessionId === sessionId) return true;
    return [...openReviews].some((review) => review.sessionId === sessionId);
}

/**
 * The same for news that came unasked. Each refresh wakes the phone's radio and has the computer run git: a session that
 * nobody sees waits until the last one is a minute old, and until somebody uses the app.
 */
export function refreshAfterNews(engine: EngineContext, stream: SessionStream): void {
    const { sessionId, refreshedAt = Number.NEGATIVE_INFINITY } = stream;
    const age = engine.clock.now() - refreshedAt;
    // A clock that was set back must not put it off for longer.
    const wait = age < 0 ? UNSEEN_REFRESH_MS : UNSEEN_REFRESH_MS - age;
    if (isOnScreen(engine, sessionId) || (engine.appState === 'active' && wait <= 0)) {
        refreshSessionData(engine, sessionId);
        return;
    }
    stream.cancelRefresh ??= engine.timers.after(Math.max(wait, 0), () => {
        if (engine.appState === 'active') refreshSessionData(engine, sessionId);
    });
}

/** The socket may have missed messages of the session: at once, or when somebody returns to the app. */
export function refreshAfterGap(engine: EngineContext, stream: SessionStream): void {
    if (engine.appState === 'active') stream.loop.invalidate();
    else refreshAfterNews(engine, stream);
}

/**
 * The same a moment later. An agent at work writes many records a second: the lists learn of them together, and one look
 * finds whatever the socket did not bring.
 */
export function refreshSessionDataSoon(engine: EngineContext, sessionId: string): void {
    const stream = engine.streams.of(sessionId);
    if (stream.isCheckDue) return;
    stream.isCheckDue = true;
    engine.timers.after(CHECK_AFTER_MS, () => check(engine, stream));
}

/** While the phone is in a pocket, an agent may work for hours. What nobody sees waits for the return. */
function check(engine: EngineContext, stream: SessionStream): void {
    if (!stream.isCheckDue || engine.appState !== 'active' || !engine.streams.isCurrent(stream)) return;
    stream.isCheckDue = false;
    touchSession(engine, stream);
    refreshAfterNews(engine, stream);
}

/** Somebody returns to the app, who sees the lists. The session on the screen is refreshed anyway. */
export function makeDueChecks(engine: EngineContext): void {
    for (const stream of engine.streams.all()) {
        if (!stream.isCheckDue && !stream.cancelRefresh && !stream.hasFailed) continue;
        stream.isCheckDue = false;
        touchSession(engine, stream);
        if (!isOnScreen(engine, stream.sessionId)) refreshSessionData(engine, stream.sessionId);
    }
}

/**
 * Somebody speaks of a session that is not known here, or whose keys are not. The list is asked for once per session:
 * if that does not bring it, each further message would ask in vain.
 */
export function requestUnknownSession(engine: EngineContext, sessionId: string): void {
    if (engine.requestedIds.has(sessionId)) return;
    console.error(`Session ${sessionId} not found after sync`);
    engine.requestedIds.add(sessionId);
    engine.loops.sessions.invalidate();
}

/** Somebody wants to see a session that is not known here, as after a tap on a notification of a new one. */
export function seekSession(engine: EngineContext, sessionId: string): void {
    engine.soughtIds.add(sessionId);
    engine.loops.sessions.invalidate();
}
