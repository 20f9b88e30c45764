import { log } from '@/log';
import type { AppLifecycleState } from '@/platform/app/appLifecycle.types';
import { retryNow } from '@/utils/async/time';
import type { EngineContext } from '../engineContext';
import { activatePreloadedPlanMode } from '../messages/preloading';
import { flushAllOutboxes } from '../sending/outbox';
import { forgetSeenFailures } from '../sending/pendingMessages';
import { maybeStartBackgroundSendWatchdog, whenAppReturns } from '../sending/sendWatchdog';
import { scheduleResumeInvalidations } from './resumeSchedule';
import { makeDueChecks, refreshSessionData } from './sessionRefresh';

/** What the engine does when the app, the connection or the user comes back. */

export function handleAppState(engine: EngineContext, state: AppLifecycleState): void {
    engine.appState = state;
    announceAppState(engine);
    followLine(engine);
    if (state !== 'active') {
        log.log(`📱 App state changed to: ${state}`);
        maybeStartBackgroundSendWatchdog(engine);
        return;
    }
    whenAppReturns(engine);
    log.log('📱 App became active');
    retryNow();
    const { sessions, profile, pushToken, machines, nativeUpdate, friends, friendRequests, artifacts, feed } =
        engine.loops;
    scheduleResumeInvalidations(
        [sessions, profile, pushToken, machines].map((loop) => () => loop.invalidate()),
        [nativeUpdate, friends, friendRequests, artifacts, feed].map((loop) => () => loop.invalidate()),
        () => engine.appState === 'active',
        engine.timers,
    );
    makeDueChecks(engine);
    refreshViewedSession(engine);
}

/** The connection may have missed something. Also called for the very first one. */
export function handleReconnected(engine: EngineContext): void {
    log.log('🔌 Socket reconnected');
    announceAppState(engine);
    const { sessions, machines, artifacts, friends, friendRequests, feed } = engine.loops;
    for (const loop of [sessions, machines, artifacts, friends, friendRequests, feed]) loop.invalidate();
    // An agent that was at work may have finished meanwhile: its transcript tells.
    for (const { id, thinking } of Object.values(engine.storage.getState().sessions)) {
        if (thinking) engine.streams.of(id).loop.invalidate();
    }
    refreshViewedSession(engine);
    flushAllOutboxes(engine);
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

/** Somebody looks at the session. */
export function showSession(engine: EngineContext, sessionId: string): void {
    engine.operations.releaseSpawnedSession(sessionId);
    const stream = engine.streams.of(sessionId);
    stream.wasOpened = true;
    forgetSeenFailures(engine, sessionId);
    refreshSessionData(engine, sessionId);
    // Nobody who looks should wait for a pause between two attempts to end.
    retryNow();
    void stream.loop.awaitQueue().then(() => {
        activatePreloadedPlanMode(engine, sessionId);
        // A screen may say that it shows the session only after this call.
        forgetSeenFailures(engine, sessionId);
    });
}
