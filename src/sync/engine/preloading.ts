import type { EngineContext } from './engineContext';
import { fetchNewestPage } from './newMessages';

/** Loads the newest page of a session before it is opened. Answers whether it is there now. */
export function preloadLatestPage(engine: EngineContext, sessionId: string, signal: AbortSignal): Promise<boolean> {
    const feed = engine.feeds.of(sessionId);
    return feed.lock.inLock(async () => {
        const encryption = engine.account?.encryption.getSessionEncryption(sessionId);
        const isHeld = engine.storage.getState().sessions[sessionId] !== undefined;
        if (signal.aborted || !encryption || !isHeld || feed.lastSeq !== undefined) return false;
        await fetchNewestPage(engine, feed, encryption, signal);
        return true;
    });
}

/** The session is shown: now it takes the plan mode that the preloaded messages told of. */
export function activatePreloadedPlanMode(engine: EngineContext, sessionId: string): void {
    const feed = engine.feeds.get(sessionId);
    const modeBeforePlan = feed?.modeBeforePlan;
    if (!modeBeforePlan) return;
    feed.modeBeforePlan = undefined;
    const current = engine.storage.getState().sessions[sessionId]?.permissionMode ?? null;
    if (current === modeBeforePlan.permissionMode) {
        engine.operations.setAgentModes(sessionId, { permissionMode: 'plan' });
    }
}
