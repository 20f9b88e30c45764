let follower: string | null = null;

/** Whoever types while this session's screen comes types on in its composer: the keyboard stays, and no letter is lost. */
export function typeOnIn(sessionId: string): void {
    follower = sessionId;
}

/** Whether somebody is typing on here. Once only. */
export function takeTyping(sessionId: string | null): boolean {
    if (follower === null || follower !== sessionId) return false;
    follower = null;
    return true;
}
