import { startTransition, useEffect, useMemo, useState } from 'react';

/**
 * The first rows of a long list. More are added in steps until the list is complete, so that mounting it never blocks
 * the screen for long. This begins again when `key` changes, and pauses while `step` is 0.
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
        // As a transition, a step gives way to touches and frames. It sets the whole state and does not build on the
        // previous one: React may still apply a delayed step of an earlier `key`, and a step that builds on that would
        // find the wrong key and be lost.
        const grow = () => startTransition(() => setHeld({ key, first, count: count + step }));
        const timer = setTimeout(grow, 0);
        return () => clearTimeout(timer);
    }, [isWhole, count, first, step, key]);

    return useMemo(() => (isWhole ? rows : rows.slice(0, count)), [isWhole, rows, count]);
}
