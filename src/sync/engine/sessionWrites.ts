import type { Session } from '@/wire/storageTypes';
import type { EngineContext } from './engineContext';

/** The one way in which the engine writes sessions: what they name is looked after too. */
export function applySessions(engine: EngineContext, sessions: readonly Session[]): void {
    const { sessions: held, applySessions: write } = engine.storage.getState();
    write(sessions);
    for (const { id } of sessions) {
        engine.avatars.refresh(id);
        // Somebody looked at the session, or a message came, before it was known here.
        if (!held[id]) engine.feeds.get(id)?.loop.invalidate();
    }
}
