import type { EngineContext } from '../engineContext';

/** A relay that starts anew may lack sessions for a moment. Two lists that are this far apart are believed. */
const DOUBT_MS = 60_000;

/**
 * Deletes what the device stores for sessions that are gone, as those that were deleted while the app was not running.
 * What somebody has typed exists only here, so one list is not enough: another one is asked for later.
 */
export function forgetUnlisted(engine: EngineContext, listed: ReadonlySet<unknown>, askedAt: number): void {
    const { storage, unsentMessages, unlistedSince, timers, loops } = engine;
    const { sessions, forgetStoredSessions } = storage.getState();
    const isKnown = (id: string) => listed.has(id) || Object.hasOwn(sessions, id);
    let hasNewDoubt = false;
    const isGone = (id: string) => {
        if (isKnown(id)) return false;
        const since = unlistedSince.get(id);
        if (since !== undefined) return askedAt - since >= DOUBT_MS;
        unlistedSince.set(id, askedAt);
        hasNewDoubt = true;
        return false;
    };
    forgetStoredSessions(isGone);
    unsentMessages.forgetSessions(isGone);
    for (const id of unlistedSince.keys()) if (isKnown(id) || isGone(id)) unlistedSince.delete(id);
    if (hasNewDoubt) timers.after(DOUBT_MS, () => loops.sessions.invalidate());
}
