import { useEffect, useState } from 'react';

const LINGER_MS = 350;

/** Whether a row marks new results. The mark stays for a moment after they were read, while the screen still moves. */
export function useLingeringUnread(sessionId: string, hasUnread: boolean): boolean {
    const [shown, setShown] = useState({ sessionId, isUnread: hasUnread });
    // The list may reuse the row for another session, whose mark must not stay longer.
    if (shown.sessionId !== sessionId || (hasUnread && !shown.isUnread)) setShown({ sessionId, isUnread: hasUnread });
    const lingers = shown.isUnread && !hasUnread;
    useEffect(() => {
        if (!lingers) return;
        const timer = setTimeout(() => setShown({ sessionId, isUnread: false }), LINGER_MS);
        return () => clearTimeout(timer);
    }, [lingers, sessionId]);
    return shown.isUnread;
}
