import { startTransition, useEffect, useMemo, useState } from 'react';

/**
 * The start of a long list, which grows by `step` with each turn until it is the whole, so that mounting it never holds
 * the screen for long. It begins again when `key` changes.
 */
export function useProgressiveRows<Row>(
    rows: readonly Row[],
    first = 120,
    step = 200,
    key: unknown = rows,
): readonly Row[] {
    const [held, setHeld] = useState({ key, first, count: first });
    const isCurrent = held.key === key && held.first === first;
    if (!isCurrent) setHeld({ key, first, count: first });
    const count = isCurrent ? held.count : first;
    const isWhole = count >= rows.length;

    useEffect(() => {
        if (isWhole) return;
        // As a transition, a step gives way to touches and frames.
        const grow = () =>
            startTransition(() => setHeld((now) => (now.key === key ? { ...now, count: count + step } : now)));
        const timer = setTimeout(grow, 0);
        return () => clearTimeout(timer);
    }, [isWhole, count, step, key]);

    return useMemo(() => (isWhole ? rows : rows.slice(0, count)), [isWhole, rows, count]);
}
