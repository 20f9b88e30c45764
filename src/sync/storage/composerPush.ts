/** Brings into the sessions' records what was chosen here, and of Kez sessions also what was written. */
interface ComposerPush {
    /** Writes what the session's record lacks now. */
    flushPending(sessionId: string): void;
    /** Does so for every session of which this device has something newer than the relay. */
    flushAhead(): void;
    /** The draft of a Kez session may only have kept modes that the harness has by now. */
    drop(sessionId: string): void;
}

let provided: ComposerPush | null = null;

/** The writer reads the store, so the store cannot import it: it announces itself here. */
export function provideComposerPush(push: ComposerPush): void {
    provided = push;
}

/** Does nothing until the writer is loaded; it then catches up at the next connection. */
export const composerPush: ComposerPush = {
    flushPending: (sessionId) => provided?.flushPending(sessionId),
    flushAhead: () => provided?.flushAhead(),
    drop: (sessionId) => provided?.drop(sessionId),
};
