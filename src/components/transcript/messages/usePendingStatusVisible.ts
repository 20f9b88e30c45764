import { useEffect, useState } from 'react';

/** Most messages are accepted sooner, and should not flicker. */
const PATIENCE_MS = 1000;

/** Never longer than the patience itself: the message may be stamped by a clock that runs ahead. */
const timeLeft = (createdAt: number) => Math.min(PATIENCE_MS, createdAt + PATIENCE_MS - Date.now());

export function usePendingStatusVisible(pending: boolean, queuedWhileBusy: boolean, createdAt: number): boolean {
    const [overdue, setOverdue] = useState(() => (timeLeft(createdAt) > 0 ? null : createdAt));
    const isWaiting = pending && !queuedWhileBusy && overdue !== createdAt;
    useEffect(() => {
        if (!isWaiting) return;
        const timer = setTimeout(() => setOverdue(createdAt), Math.max(0, timeLeft(createdAt)));
        return () => clearTimeout(timer);
    }, [isWaiting, createdAt]);
    return pending && !isWaiting;
}
