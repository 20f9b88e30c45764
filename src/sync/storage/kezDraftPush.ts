/** Sends composer drafts of Kez sessions to the relay. */
interface KezDraftPush {
    /** Sends the session's draft now. */
    flushPending(sessionId: string): void;
    /** Sends every draft that is newer on this device than at the relay. */
    flushAhead(): void;
    /** The session's draft may only have kept modes that the harness has by now. */
    drop(sessionId: string): void;
}

let provided: KezDraftPush | null = null;

/** The draft writer reads the store, so the store cannot import it: it announces itself here. */
export function provideKezDraftPush(push: KezDraftPush): void {
    provided = push;
}

/** Does nothing until the draft writer is loaded; it then catches up at the next connection. */
export const kezDraftPush: KezDraftPush = {
    flushPending: (sessionId) => provided?.flushPending(sessionId),
    flushAhead: () => provided?.flushAhead(),
    drop: (sessionId) => provided?.drop(sessionId),
};
