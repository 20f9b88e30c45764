/** Writes the modes that were chosen on this device into the sessions' records, and the drafts of Kez sessions. */
interface ComposerPush {
    /** Writes what this session's record still lacks. */
    flushPending(sessionId: string): void;
    /** Does the same for every session of which this device has something newer than the relay. */
    flushAhead(): void;
    /**
     * Removes the empty draft that stays in a Kez session's record after a message was sent, once the draft is no
     * longer needed to hold the chosen modes.
     */
    drop(sessionId: string): void;
}

let provided: ComposerPush | null = null;

/** Called by the writer, which reads the store. The store cannot import it, or the imports would run in a circle. */
export function provideComposerPush(push: ComposerPush): void {
    provided = push;
}

/** Does nothing until the writer is loaded. The writer then catches up at the next connection. */
export const composerPush: ComposerPush = {
    flushPending: (sessionId) => provided?.flushPending(sessionId),
    flushAhead: () => provided?.flushAhead(),
    drop: (sessionId) => provided?.drop(sessionId),
};
