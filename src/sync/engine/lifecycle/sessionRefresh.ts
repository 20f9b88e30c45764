import type { EngineContext } from '../engineContext';
import type { SessionStream } from '../messages/sessionStreams';
import { touchSession } from '../sessionWrites';

const CHECK_AFTER_MS = 2_000;
/** A session that is not on the screen is refreshed at most this often, however much its agent writes. */
const UNSEEN_REFRESH_MS = 60_000;

/** Fetches what a session's transcript lacks and, once git has rested, the state of its working copy. */
export function refreshSessionData(engine: EngineContext, sessionId: string): void {
    refreshTranscript(engine, engine.streams.of(sessionId));
    engine.operations.gitStatus.follow(sessionId);
}

function refreshTranscript(engine: EngineContext, stream: SessionStream): void {
    stream.cancelRefresh?.();
    stream.cancelRefresh = undefined;
    stream.refreshedAt = engine.clock.now();
    stream.loop.invalidate();
}

/** Resolves to whether the session's record and transcript are now as the relay has them. */
export async function bringUpToDate({ loops, streams }: EngineContext, sessionId: string): Promise<boolean> {
    await loops.sessions.invalidateAndAwait();
    const stream = streams.of(sessionId);
    await stream.loop.invalidateAndAwait();
    return !stream.hasFailed;
}

/**
 * Whether the user is looking at the session or at the review of its changes. The session still counts while another
 * screen of the same session covers it.
 */
export function isOnScreen({ appState, storage, openReviews }: EngineContext, sessionId: string): boolean {
    if (appState !== 'active') return false;
    if (storage.getState().currentViewingSessionId === sessionId) return true;
    return [...openReviews].some((review) => review.sessionId === sessionId);
}

/**
 * Refreshes a session after a pushed update. Each refresh wakes the phone's radio and makes the computer run git. So a
 * session that is not on the screen waits until its last refresh is a minute old and the app is in use. One on the screen
 * gets only its messages here: `followFiles` runs git as soon as one of them tells of changed files.
 */
export function refreshAfterNews(engine: EngineContext, stream: SessionStream): void {
    if (isOnScreen(engine, stream.sessionId)) {
        refreshTranscript(engine, stream);
        return;
    }
    const { sessionId, refreshedAt = Number.NEGATIVE_INFINITY } = stream;
    const age = engine.clock.now() - refreshedAt;
    // If the phone's clock was set back, the wait still must not exceed a minute.
    const wait = age < 0 ? UNSEEN_REFRESH_MS : UNSEEN_REFRESH_MS - age;
    if (engine.appState === 'active' && wait <= 0) {
        refreshSessionData(engine, sessionId);
        return;
    }
    stream.cancelRefresh ??= engine.timers.after(Math.max(wait, 0), () => {
        if (engine.appState === 'active') refreshSessionData(engine, sessionId);
    });
}

/** Fetches messages that the socket may have missed: at once, or from the background once the app is back in use. */
export function refreshAfterGap(engine: EngineContext, stream: SessionStream): void {
    if (engine.appState === 'active') stream.loop.invalidate();
    else refreshAfterNews(engine, stream);
}

/**
 * Refreshes a session after a short delay. A working agent writes many records a second: the session lists show them
 * together, and one refresh finds whatever the socket did not bring.
 */
export function refreshSessionDataSoon(engine: EngineContext, sessionId: string): void {
    const stream = engine.streams.of(sessionId);
    if (stream.isCheckDue) return;
    stream.isCheckDue = true;
    engine.timers.after(CHECK_AFTER_MS, () => check(engine, stream));
}

/**
 * Does nothing in the background, where an agent may work for hours. `makeDueChecks` catches up when the app returns.
 */
function check(engine: EngineContext, stream: SessionStream): void {
    if (!stream.isCheckDue || engine.appState !== 'active' || !engine.streams.isCurrent(stream)) return;
    stream.isCheckDue = false;
    touchSession(engine, stream);
    refreshAfterNews(engine, stream);
}

/**
 * Called when the app returns to the screen: does the checks and refreshes that were left out in the background. The
 * session on the screen is refreshed in any case.
 */
export function makeDueChecks(engine: EngineContext): void {
    for (const stream of engine.streams.all()) {
        if (!stream.isCheckDue && !stream.cancelRefresh && !stream.hasFailed) continue;
        stream.isCheckDue = false;
        touchSession(engine, stream);
        if (!isOnScreen(engine, stream.sessionId)) refreshSessionData(engine, stream.sessionId);
    }
}

/**
 * Fetches the session list after an update about a session that is not known here, or whose keys are missing. It does
 * so only once per session: if the list does not bring it, each further message would ask in vain.
 */
export function requestUnknownSession(engine: EngineContext, sessionId: string): void {
    if (engine.requestedIds.has(sessionId)) return;
    console.warn(`Session ${sessionId} not found after sync`);
    engine.requestedIds.add(sessionId);
    engine.loops.sessions.invalidate();
}

/**
 * Fetches the list for a session that a screen wants to show and that is not known here, as after a tap on a new
 * session's notification.
 */
export function seekSession(engine: EngineContext, sessionId: string): void {
    engine.soughtIds.add(sessionId);
    engine.loops.sessions.invalidate();
}
