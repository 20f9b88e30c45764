import type { EngineContext } from '../engineContext';

/** When a list of sessions was asked for, and what it held. */
export interface SessionList {
    readonly askedAt: number;
    readonly connectionCount: number;
    /** Null until the list is in the store, and for ever if it does not come. */
    ids: ReadonlySet<unknown> | null;
}

const LIST_HOLDS_MS = 600_000;
const HEARD_WITHIN_MS = 1_000;

/**
 * Resolves once the store holds the sessions as the relay has them. The list of all sessions is long. While the
 * connection lasts on which its changes come, it is enough that all of them have arrived.
 */
export async function refreshSessions(engine: EngineContext): Promise<void> {
    const { loops, socket, activity, avatars } = engine;
    if (!isListValid(engine) || !(await socket.heardAllWithin(HEARD_WITHIN_MS))) {
        return loops.sessions.invalidateAndAwait();
    }
    activity.flush();
    await engine.updatesApplied;
    // One of the updates may have asked for the list, or a new connection.
    await loops.sessions.awaitQueue();
    if (!isListValid(engine)) return loops.sessions.invalidateAndAwait();
    avatars.retryFailed();
    loops.projects.invalidate();
}

/** Whether the last list is recent, and held every session that is known here or awaited. */
function isListValid(engine: EngineContext): boolean {
    const { sessionList, soughtIds, requestedIds, deletedIds } = engine;
    if (!sessionList?.ids || sessionList.connectionCount !== engine.connectionCount) return false;
    const { ids, askedAt } = sessionList;
    // If the phone's clock was set back, nobody knows how old the list is.
    const age = engine.clock.now() - askedAt;
    if (age < 0 || age > LIST_HOLDS_MS) return false;
    const { sessions, machines } = engine.storage.getState();
    const requested = [...requestedIds].filter((id) => !Object.hasOwn(machines, id) && !deletedIds.includes(id));
    return [...Object.keys(sessions), ...soughtIds, ...requested].every((id) => ids.has(id));
}
