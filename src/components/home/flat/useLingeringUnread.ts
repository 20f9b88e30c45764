import { useEffect, useState } from 'react';

const LINGER_MS = 350;

/** Whether a row shows new results. The mark stays for a moment after they were read, while the screen still moves. */
export function useLingeringUnread(sessionId: string, hasUnread: boolean): boolean {
    const [shown, setShown] = useState({ sessionId, isUnread: hasUnread });
    // A list may give the row to another session, whose mark has nothing to linger for.
    if (shown.sessionId !== sessionId || (hasUnread && !shown.isUnread)) setShown({ sessionId, isUnread: hasUnread });
    const lingers = shown.isUnread && !hasUnread;
    useEffect(() => {
        if (!lingers) return;
        const timer = setTimeout(() => setShown({ sessionId, isUnread: false }), LINGER_MS);
        return () => clearTimeout(timer);
    }, [lingers, sessionId]);
    return shown.isUnread;
}
