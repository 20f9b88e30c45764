import { memo, type ReactNode } from 'react';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';
import { portionStarts } from './portionStarts';

/** How many portions are drawn at first. An ordinary answer has no more than these, so it never appears bit by bit. */
const AT_ONCE = 2;

interface Props {
    count: number;
    /** Draws the row at this index. The row needs a `key`. */
    renderRow: (index: number) => ReactNode;
    /** Tells how many ordinary rows a row counts for, if it may be higher than a line or two. */
    weightOf?: (index: number) => number;
}

/** Rows one below the other, of which those beyond the first two portions are drawn bit by bit. */
export function InPortions({ count, renderRow, weightOf }: Props) {
    const starts = portionStarts(count, weightOf);
    // The key stays the same, so that a list which is still being written keeps the rows that are drawn already.
    return useProgressiveRows(starts, AT_ONCE, 1, null).map((from, at) => (
        <Portion key={from} from={from} to={starts[at + 1] ?? count} renderRow={renderRow} />
    ));
}

const Portion = memo(({ from, to, renderRow }: { from: number; to: number; renderRow: Props['renderRow'] }) =>
    Array.from({ length: to - from }, (_, at) => renderRow(from + at)),
);
