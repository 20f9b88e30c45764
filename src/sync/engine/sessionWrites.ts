import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import type { EngineContext } from './engineContext';
import type { SessionStream } from './messages/sessionStreams';

/** Writes sessions to the store. The engine writes them only through this function, which also loads their pictures. */
export function applySessions(engine: EngineContext, sessions: readonly Session[]): void {
    const { sessions: held, applySessions: write } = engine.storage.getState();
    write(sessions);
    for (const { id } of sessions) {
        engine.avatars.refresh(id);
        // The session is new here, but a screen or a pushed message may have asked for its transcript before.
        if (!held[id]) engine.streams.get(id)?.loop.invalidate();
    }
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
