import { log } from '@/log';
import type { AppLifecycleState } from '@/platform/app/appLifecycle.types';
import { retryNow } from '@/utils/async/time';
import { ownEntry } from '@/utils/values/ownEntry';
import type { SocketStatus } from '../../storage/slices/connectionSlice';
import { refreshSessions } from '../collections/refreshSessions';
import type { EngineContext } from '../engineContext';
import { flushAllOutboxes } from '../sending/outbox';
import { tellFailures } from '../sending/pendingMessages';
import { maybeStartBackgroundSendWatchdog, whenAppReturns } from '../sending/sendWatchdog';
import { scheduleResumeInvalidations } from './resumeSchedule';
import { makeDueChecks, refreshAfterGap, refreshSessionData } from './sessionRefresh';

/** What the engine does when the app, the connection or the user comes back. */

/**
 * When the app starts or returns to the screen, it is usually connected after a moment, and then refreshes the lists.
 * Without this wait they would be fetched twice.
 */
const CONNECTION_WAIT_MS = 1_000;

export function handleAppState(engine: EngineContext, state: AppLifecycleState): void {
    engine.appState = state;
    announceAppState(engine);
    followLine(engine);
    stopReturnRefresh(engine);
    if (state !== 'active') {
        log.log(`📱 App state changed to: ${state}`);
        engine.storage.getState().applyCatchingUp(true);
        maybeStartBackgroundSendWatchdog(engine);
        return;
    }
    whenAppReturns(engine);
    log.log('📱 App became active');
    retryNow();
    makeDueChecks(engine);
    refreshViewedSessions(engine);
    if (engine.storage.getState().socketStatus === 'connected') refreshLists(engine);
    else refreshOnceConnected(engine);
}

/** Refreshes the lists when the connection comes, or after a second without one. */
export function refreshOnceConnected(engine: EngineContext): void {
    engine.cancelReturnRefresh = engine.timers.after(CONNECTION_WAIT_MS, () => runReturnRefresh(engine));
}

export function handleSocketStatus(engine: EngineContext, status: SocketStatus): void {
    engine.storage.getState().setSocketStatus(status);
    followLine(engine);
    // If the connection has missed something, `handleReconnected` runs right after this and refreshes more.
    if (status === 'connected') engine.timers.after(0, () => runReturnRefresh(engine));
}

/**
 * Called for the first connection and for each later one that may have missed updates. In the background it only sends
 * what waits: the return to the app refreshes the rest.
 */
export function handleReconnected(engine: EngineContext): void {
    log.log('🔌 Socket reconnected');
    engine.connectionCount++;
    for (const stream of engine.streams.all()) {
        // If the relay was restored from a backup, new messages may have lower numbers than the latest turn that is
        // known here.
        stream.lastTurnSeq = 0;
        stream.planMode.loseLine();
    }
    announceAppState(engine);
    flushAllOutboxes(engine);
    // An agent that was working may have finished meanwhile, which only its transcript tells.
    for (const { id, thinking } of Object.values(engine.storage.getState().sessions)) {
        if (thinking) refreshAfterGap(engine, engine.streams.of(id));
    }
    if (engine.appState !== 'active') return;
    if (!runReturnRefresh(engine)) {
        const { sessions, settings, machines, artifacts, friends, friendRequests, feed } = engine.loops;
        for (const loop of [sessions, settings, machines, artifacts, friends, friendRequests, feed]) loop.invalidate();
    }
    refreshViewedSessions(engine);
}

/** Refreshes the lists if that is still to be done for the last return to the app. Returns whether it was. */
function runReturnRefresh(engine: EngineContext): boolean {
    const wasWaiting = stopReturnRefresh(engine);
    if (wasWaiting) refreshLists(engine);
    return wasWaiting;
}

function stopReturnRefresh(engine: EngineContext): boolean {
    const { cancelReturnRefresh } = engine;
    engine.cancelReturnRefresh = null;
    cancelReturnRefresh?.();
    return cancelReturnRefresh !== null;
}

function refreshLists(engine: EngineContext): void {
    const { settings, profile, pushToken, machines } = engine.loops;
    const { nativeUpdate, friends, friendRequests, artifacts, feed } = engine.loops;
    void refreshSessions(engine).then(() => {
        if (engine.appState === 'active') engine.storage.getState().applyCatchingUp(false);
    });
    scheduleResumeInvalidations(
        [settings, profile, pushToken, machines].map((loop) => () => loop.invalidate()),
        [nativeUpdate, friends, friendRequests, artifacts, feed].map((loop) => () => loop.invalidate()),
        () => engine.appState === 'active',
        engine.timers,
    );
}

export function followLine({ lineWatch, storage, appState, isStarted }: EngineContext): void {
    lineWatch.follow(isStarted && appState === 'active' && storage.getState().socketStatus !== 'connected');
}

/**
 * The relay sends notifications while the app is in the background. `inactive`, as while the user switches apps, counts
 * as background.
 */
function announceAppState({ socket, appState }: EngineContext): void {
    socket.sendAppState(appState === 'active' ? 'active' : 'background');
}

function refreshViewedSessions(engine: EngineContext): void {
    const viewed = engine.storage.getState().currentViewingSessionId;
    const reviewed = [...engine.openReviews].map(({ sessionId }) => sessionId);
    for (const sessionId of new Set([viewed, ...reviewed])) if (sessionId) showSession(engine, sessionId);
}

/** Call it when a screen shows what the session has changed, and the returned function when that screen closes. */
export function openReview(engine: EngineContext, sessionId: string): () => void {
    const review = { sessionId };
    engine.openReviews.add(review);
    showSession(engine, sessionId);
    return () => void engine.openReviews.delete(review);
}

/** Call it when a screen shows the session, and when the app returns to that screen. */
export function showSession(engine: EngineContext, sessionId: string): void {
    engine.operations.releaseSpawnedSession(sessionId);
    const stream = engine.streams.of(sessionId);
    stream.wasOpened = true;
    stream.planMode.beginVisit(ownEntry(engine.storage.getState().sessions, sessionId));
    refreshSessionData(engine, sessionId);
    // The user is looking now, so nothing waits: neither for the end of git's rest, nor before its next attempt.
    engine.operations.gitStatus.getSync(sessionId).invalidate();
    retryNow();
    void stream.loop.awaitQueue().then(() => tellFailures(engine, sessionId));
}
