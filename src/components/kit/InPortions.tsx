import { memo, type ReactNode, useEffect, useState } from 'react';

/** No usual answer has more, so none comes in pieces. */
const AT_ONCE = 100;
const PORTION = 50;
/** Touches and frames get their turn in between. */
const PAUSE_MS = 30;

interface Props {
    count: number;
    /** Gives each row its key. */
    renderRow: (index: number) => ReactNode;
}

/** Rows one below the other, of which those beyond the first hundred are drawn bit by bit. */
export function InPortions({ count, renderRow }: Props) {
    const [shown, setShown] = useState(AT_ONCE);
    const isWhole = shown >= count;
    useEffect(() => {
        if (isWhole) return;
        const timer = setTimeout(() => setShown(shown + PORTION), PAUSE_MS);
        return () => clearTimeout(timer);
    }, [isWhole, shown]);

    const portions = Math.ceil(Math.min(shown, count) / PORTION);
    return Array.from({ length: portions }, (_, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a portion is its place
        <Portion key={at} from={at * PORTION} to={Math.min(count, (at + 1) * PORTION)} renderRow={renderRow} />
    ));
}

const Portion = memo(({ from, to, renderRow }: { from: number; to: number; renderRow: Props['renderRow'] }) =>
    Array.from({ length: to - from }, (_, at) => renderRow(from + at)),
);
