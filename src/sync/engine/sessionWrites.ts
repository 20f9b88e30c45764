import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import { asksToLeavePlan } from '../sessions/messagePlanMode';
import type { EngineContext } from './engineContext';
import type { SessionStream } from './messages/sessionStreams';

/** Writes sessions to the store. The engine writes them only through this function, which also loads their pictures. */
export function applySessions(engine: EngineContext, sessions: readonly Session[]): void {
    const { sessions: held, applySessions: write } = engine.storage.getState();
    write(sessions);
    const { sessions: written } = engine.storage.getState();
    for (const { id } of sessions) {
        engine.avatars.refresh(id);
        // The session is new here, but a screen or a pushed message may have asked for its transcript before.
        if (!held[id]) engine.streams.get(id)?.loop.invalidate();
        const session = ownEntry(written, id);
        if (session) watchPlan(engine, session);
    }
}

/** Who opens the session later has to know whether another mode was chosen since the agent asked to leave its plan. */
function watchPlan({ streams }: EngineContext, session: Session): void {
    const { id, agentState } = session;
    const isAsking = Object.values(agentState?.requests ?? {}).some(({ tool }) => asksToLeavePlan(tool));
    const stream = isAsking ? streams.of(id) : streams.get(id);
    stream?.planMode.noteRecord(session);
}

/** Brings the session's number and time up to its latest pushed message, and writes further changes with them. */
export function touchSession(engine: EngineContext, stream: SessionStream, changes: Partial<Session> = {}): void {
    const session = ownEntry(engine.storage.getState().sessions, stream.sessionId);
    const { latestUpdate } = stream;
    stream.latestUpdate = undefined;
    if (!session || !latestUpdate) return;
    const seq = Math.max(session.seq, latestUpdate.seq);
    const updatedAt = Math.max(session.updatedAt, latestUpdate.createdAt);
    applySessions(engine, [{ ...session, seq, updatedAt, ...changes }]);
}
