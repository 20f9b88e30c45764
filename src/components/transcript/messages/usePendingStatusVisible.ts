import { useEffect, useState } from 'react';

/** Most messages are accepted sooner, and should not flicker. */
const PATIENCE_MS = 1000;

/** Never longer than the patience itself: the message may be stamped by a clock that runs ahead. */
const timeLeft = (createdAt: number) => Math.min(PATIENCE_MS, createdAt + PATIENCE_MS - Date.now());

export function usePendingStatusVisible(
    pending: boolean,
    queuedWhileBusy: boolean,
    { id, createdAt }: { id: string; createdAt: number },
): boolean {
    const [overdue, setOverdue] = useState(() => (timeLeft(createdAt) > 0 ? null : id));
    // By its id, for its time changes with the relay's copy.
    const isWaiting = pending && !queuedWhileBusy && overdue !== id;
    useEffect(() => {
        if (!isWaiting) return;
        const timer = setTimeout(() => setOverdue(id), Math.max(0, timeLeft(createdAt)));
        return () => clearTimeout(timer);
    }, [isWaiting, id, createdAt]);
    return pending && !isWaiting;
}
