import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import type { EngineContext } from './engineContext';
import type { SessionStream } from './messages/sessionStreams';

/** The one way in which the engine writes sessions: what they name is looked after too. */
export function applySessions(engine: EngineContext, sessions: readonly Session[]): void {
    const { sessions: held, applySessions: write } = engine.storage.getState();
    write(sessions);
    for (const { id } of sessions) {
        engine.avatars.refresh(id);
        // Somebody looked at the session, or a message came, before it was known here.
        if (!held[id]) engine.streams.get(id)?.loop.invalidate();
    }
}

/** Writes what the latest messages say of their session: mostly only that it has changed. */
export function touchSession(engine: EngineContext, stream: SessionStream, changes: Partial<Session> = {}): void {
    const session = ownEntry(engine.storage.getState().sessions, stream.sessionId);
    const { latestUpdate } = stream;
    stream.latestUpdate = undefined;
    if (!session || !latestUpdate) return;
    const seq = Math.max(session.seq, latestUpdate.seq);
    const updatedAt = Math.max(session.updatedAt, latestUpdate.createdAt);
    applySessions(engine, [{ ...session, seq, updatedAt, ...changes }]);
}
