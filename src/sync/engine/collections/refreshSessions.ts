import type { EngineContext } from '../engineContext';
import { fetchSessions } from './sessions';

const LIST_HOLDS_MS = 600_000;
const HEARD_WITHIN_MS = 1_000;

/**
 * Resolves once the store holds the sessions as the relay has them. The list of all sessions is long, so it is loaded
 * anew only if the last one counts no longer, as after a lost connection. Otherwise the relay has told every change
 * since, and it is enough to wait for those that are on their way.
 */
export async function refreshSessions(engine: EngineContext, heardWithinMs = HEARD_WITHIN_MS): Promise<void> {
    const { loops, avatars } = engine;
    // After a new connection a list is on its way, and may be enough.
    if (engine.sessionList?.ids === null) await loops.sessions.awaitQueue();
    if (isListValid(engine) && (await hearAll(engine, heardWithinMs))) {
        // The news may have asked for the list, or a new connection.
        await loops.sessions.awaitQueue();
        if (isListValid(engine)) {
            avatars.retryFailed();
            loops.projects.invalidate();
            return;
        }
    }
    return loops.sessions.invalidateAndAwait();
}

/** Like `refreshSessions`, but makes one attempt, without waiting for one that is under way. Rejects if that fails. */
export async function refreshSessionsOnce(engine: EngineContext): Promise<void> {
    const isUpToDate = isListValid(engine) && (await hearAll(engine)) && isListValid(engine);
    if (!isUpToDate) await fetchSessions(engine);
}

/** Resolves to whether all that the relay has told so far is in the store. */
async function hearAll(engine: EngineContext, milliseconds = HEARD_WITHIN_MS): Promise<boolean> {
    const { socket, activity, timers } = engine;
    if (!(await socket.heardAllWithin(milliseconds))) return false;
    activity.flush();
    const applied = engine.updatesApplied.then(() => true);
    return Promise.race([applied, timers.pause(HEARD_WITHIN_MS).then(() => false)]);
}

/** Whether the last list is recent, and held every session that is known here or awaited. */
function isListValid(engine: EngineContext): boolean {
    const { sessionList, soughtIds, requestedIds, deletedIds } = engine;
    if (!sessionList?.ids || sessionList.connectionCount !== engine.connectionCount) return false;
    const { ids, askedAt } = sessionList;
    // If the phone's clock was set back, nobody knows how old the list is.
    const age = engine.clock.now() - askedAt;
    if (age < 0 || age > LIST_HOLDS_MS) return false;
    const { sessions, machines, currentViewingSessionId: shown } = engine.storage.getState();
    const requested = [...requestedIds].filter((id) => !Object.hasOwn(machines, id) && !deletedIds.includes(id));
    // Somebody may be looking at a session that was not listed yet.
    const awaited = shown === null || deletedIds.includes(shown) ? [] : [shown];
    return [...Object.keys(sessions), ...soughtIds, ...requested, ...awaited].every((id) => ids.has(id));
}
