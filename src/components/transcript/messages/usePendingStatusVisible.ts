import { useEffect, useState } from 'react';

/** Most messages are accepted sooner than this. They should not show a status that flickers. */
const PATIENCE_MS = 1000;

/** Never longer than `PATIENCE_MS`, because the message may have its time from a clock that runs ahead. */
const timeLeft = (createdAt: number) => Math.min(PATIENCE_MS, createdAt + PATIENCE_MS - Date.now());

export function usePendingStatusVisible(
    pending: boolean,
    queuedWhileBusy: boolean,
    { id, createdAt }: { id: string; createdAt: number },
): boolean {
    const [overdue, setOverdue] = useState(() => (timeLeft(createdAt) > 0 ? null : id));
    // Compares the id, because `createdAt` changes with the relay's copy of the message.
    const isWaiting = pending && !queuedWhileBusy && overdue !== id;
    useEffect(() => {
        if (!isWaiting) return;
        const timer = setTimeout(() => setOverdue(id), Math.max(0, timeLeft(createdAt)));
        return () => clearTimeout(timer);
    }, [isWaiting, id, createdAt]);
    return pending && !isWaiting;
}
