import { log } from '@/log';
import type { AppLifecycleState } from '@/platform/app/appLifecycle.types';
import { retryNow } from '@/utils/async/time';
import { ownEntry } from '@/utils/values/ownEntry';
import type { SocketStatus } from '../../storage/slices/connectionSlice';
import type { EngineContext } from '../engineContext';
import { flushAllOutboxes } from '../sending/outbox';
import { tellFailures } from '../sending/pendingMessages';
import { maybeStartBackgroundSendWatchdog, whenAppReturns } from '../sending/sendWatchdog';
import { scheduleResumeInvalidations } from './resumeSchedule';
import { makeDueChecks, refreshAfterGap, refreshSessionData } from './sessionRefresh';

/** What the engine does when the app, the connection or the user comes back. */

/** Whoever returns is mostly connected again after a moment. What is asked for before that would be asked for twice. */
const CONNECTION_WAIT_MS = 1_000;

export function handleAppState(engine: EngineContext, state: AppLifecycleState): void {
    engine.appState = state;
    announceAppState(engine);
    followLine(engine);
    takeReturnRefresh(engine);
    if (state !== 'active') {
        log.log(`📱 App state changed to: ${state}`);
        maybeStartBackgroundSendWatchdog(engine);
        return;
    }
    whenAppReturns(engine);
    log.log('📱 App became active');
    retryNow();
    makeDueChecks(engine);
    refreshViewedSession(engine);
    if (engine.storage.getState().socketStatus === 'connected') refreshLists(engine);
    else engine.cancelReturnRefresh = engine.timers.after(CONNECTION_WAIT_MS, () => payReturnRefresh(engine));
}

export function handleSocketStatus(engine: EngineContext, status: SocketStatus): void {
    engine.storage.getState().setSocketStatus(status);
    followLine(engine);
    // A connection that has missed something says so right after this, and refreshes more.
    if (status === 'connected') engine.timers.after(0, () => payReturnRefresh(engine));
}

/**
 * The connection may have missed something. Also called for the very first one. While nobody uses the app, it only sends
 * what waits: the return refreshes the rest.
 */
export function handleReconnected(engine: EngineContext): void {
    log.log('🔌 Socket reconnected');
    engine.connectionCount++;
    for (const stream of engine.streams.all()) {
        // Those of a relay that was restored from a copy count from further down.
        stream.lastTurnSeq = 0;
        stream.planMode.loseLine();
    }
    announceAppState(engine);
    flushAllOutboxes(engine);
    // An agent that was at work may have finished meanwhile: its transcript tells.
    for (const { id, thinking } of Object.values(engine.storage.getState().sessions)) {
        if (thinking) refreshAfterGap(engine, engine.streams.of(id));
    }
    if (engine.appState !== 'active') return;
    if (!payReturnRefresh(engine)) {
        const { sessions, settings, machines, artifacts, friends, friendRequests, feed } = engine.loops;
        for (const loop of [sessions, settings, machines, artifacts, friends, friendRequests, feed]) loop.invalidate();
    }
    refreshViewedSession(engine);
}

/** Whether there was one to pay. */
function payReturnRefresh(engine: EngineContext): boolean {
    const isOwed = takeReturnRefresh(engine);
    if (isOwed) refreshLists(engine);
    return isOwed;
}

function takeReturnRefresh(engine: EngineContext): boolean {
    const { cancelReturnRefresh } = engine;
    engine.cancelReturnRefresh = null;
    cancelReturnRefresh?.();
    return cancelReturnRefresh !== null;
}

function refreshLists(engine: EngineContext): void {
    const { sessions, settings, profile, pushToken, machines } = engine.loops;
    const { nativeUpdate, friends, friendRequests, artifacts, feed } = engine.loops;
    scheduleResumeInvalidations(
        [sessions, settings, profile, pushToken, machines].map((loop) => () => loop.invalidate()),
        [nativeUpdate, friends, friendRequests, artifacts, feed].map((loop) => () => loop.invalidate()),
        () => engine.appState === 'active',
        engine.timers,
    );
}

export function followLine({ lineWatch, storage, appState, isStarted }: EngineContext): void {
    lineWatch.follow(isStarted && appState === 'active' && storage.getState().socketStatus !== 'connected');
}

/** The relay sends notifications to those who are away. Between two apps counts as away. */
function announceAppState({ socket, appState }: EngineContext): void {
    socket.sendAppState(appState === 'active' ? 'active' : 'background');
}

function refreshViewedSession(engine: EngineContext): void {
    const { currentViewingSessionId } = engine.storage.getState();
    if (currentViewingSessionId) showSession(engine, currentViewingSessionId);
}

/** Somebody reviews what the session has changed, until the returned function is called. */
export function openReview(engine: EngineContext, sessionId: string): () => void {
    const review = { sessionId };
    engine.openReviews.add(review);
    showSession(engine, sessionId);
    return () => void engine.openReviews.delete(review);
}

/** Somebody looks at the session. */
export function showSession(engine: EngineContext, sessionId: string): void {
    engine.operations.releaseSpawnedSession(sessionId);
    const stream = engine.streams.of(sessionId);
    stream.wasOpened = true;
    stream.planMode.beginVisit(ownEntry(engine.storage.getState().sessions, sessionId));
    refreshSessionData(engine, sessionId);
    // Nobody who looks should wait for a pause between two attempts to end.
    retryNow();
    void stream.loop.awaitQueue().then(() => tellFailures(engine, sessionId));
}
