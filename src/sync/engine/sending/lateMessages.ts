import type { EngineContext } from '../engineContext';

/** Most messages are with the relay sooner, and should not flicker. */
const PATIENCE_MS = 1_000;

/** Lets a message show as not sent yet if it has to wait in its session's outbox. */
export function watchForDelay(engine: EngineContext, sessionId: string, localId: string): void {
    engine.timers.after(PATIENCE_MS, () => {
        const { entries = [] } = engine.outboxes.get(sessionId) ?? {};
        if (entries.some(({ messageId }) => messageId === localId)) {
            const { lateMessages, applyLateMessages } = engine.storage.getState();
            applyLateMessages(new Set([...lateMessages, localId]));
        }
    });
}

/** Call it whenever entries have left an outbox. */
export function forgetDelays({ outboxes, storage }: EngineContext): void {
    const { lateMessages, applyLateMessages } = storage.getState();
    if (lateMessages.size === 0) return;
    const waiting = new Set([...outboxes.values()].flatMap(({ entries }) => entries.map(({ messageId }) => messageId)));
    applyLateMessages(new Set([...lateMessages].filter((localId) => waiting.has(localId))));
}
