import { startTransition, useEffect, useMemo, useState } from 'react';

/**
 * The start of a long list, which grows by `step` with each turn until it is the whole, so that mounting it never holds
 * the screen for long. It begins again when `key` changes, and rests while `step` is 0.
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
        if (isWhole || step === 0) return;
        // As a transition, a step gives way to touches and frames. It sets the whole state: one that is overtaken by a
        // new key is replayed later, and a step that built on it would find the old key and be lost.
        const grow = () => startTransition(() => setHeld({ key, first, count: count + step }));
        const timer = setTimeout(grow, 0);
        return () => clearTimeout(timer);
    }, [isWhole, count, first, step, key]);

    return useMemo(() => (isWhole ? rows : rows.slice(0, count)), [isWhole, rows, count]);
}
