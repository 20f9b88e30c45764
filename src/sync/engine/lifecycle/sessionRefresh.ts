import type { EngineContext } from '../engineContext';
import type { SessionStream } from '../messages/sessionStreams';
import { touchSession } from '../sessionWrites';

const CHECK_AFTER_MS = 2_000;

/** Fetches what a session's transcript lacks, and the state of its working copy. */
export function refreshSessionData(engine: EngineContext, sessionId: string): void {
    engine.streams.of(sessionId).loop.invalidate();
    engine.operations.gitStatus.getSync(sessionId).invalidate();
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
    refreshSessionData(engine, stream.sessionId);
}

export function makeDueChecks(engine: EngineContext): void {
    for (const stream of engine.streams.all()) check(engine, stream);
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
