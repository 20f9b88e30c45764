import type { EngineContext } from '../engineContext';

/** Most messages reach the relay sooner. Marking those as late would only make them flicker. */
const PATIENCE_MS = 1_000;

/** Marks a message as late if it still waits in its session's outbox after a second. */
export function watchForDelay(engine: EngineContext, sessionId: string, localId: string): void {
    engine.timers.after(PATIENCE_MS, () => {
        const { entries = [] } = engine.outboxes.get(sessionId) ?? {};
        if (entries.some(({ messageId }) => messageId === localId)) {
            const { lateMessages, applyLateMessages } = engine.storage.getState();
            applyLateMessages(new Set([...lateMessages, localId]));
        }
    });
}

/** Unmarks late messages that have left their outbox. Call it whenever entries leave one. */
export function forgetDelays({ outboxes, storage }: EngineContext): void {
    const { lateMessages, applyLateMessages } = storage.getState();
    if (lateMessages.size === 0) return;
    const waiting = new Set([...outboxes.values()].flatMap(({ entries }) => entries.map(({ messageId }) => messageId)));
    applyLateMessages(new Set([...lateMessages].filter((localId) => waiting.has(localId))));
}
