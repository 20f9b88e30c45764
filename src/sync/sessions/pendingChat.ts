/** A chat that was asked for beside a session, and whose own session the computer is still starting. */
export interface PendingChat {
    /** Stands in the address in place of a session's id. */
    id: string;
    /** The session beside which it was opened. */
    anchorSessionId: string;
    /** Null until the chat is handed over to its session. */
    sessionId: string | null;
    /** The sessions of the anchor's workspace when the chat was opened. */
    knownSessionIds: readonly string[];
    /** A chat that was handed over stays "starting". */
    status: 'starting' | 'failed';
    draft: string;
    /** What was sent meanwhile, oldest first and as typed. */
    queued: readonly string[];
    createdAt: number;
}
