let follower: string | null = null;

/**
 * For somebody who is typing while this session's screen opens: its composer takes the focus, so that the keyboard
 * stays open and no letter is lost.
 */
export function typeOnIn(sessionId: string): void {
    follower = sessionId;
}

/** Whether this session's composer should take over the typing. True only once. */
export function takeTyping(sessionId: string | null): boolean {
    if (follower === null || follower !== sessionId) return false;
    follower = null;
    return true;
}
