import { memo, type ReactNode } from 'react';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';
import { portionStarts } from './portionStarts';

/** So many portions come first. No usual answer has more, so none comes in pieces. */
const AT_ONCE = 2;

interface Props {
    count: number;
    /** Gives each row its key. */
    renderRow: (index: number) => ReactNode;
    /** As how many rows one counts that is higher than a line or two. */
    weightOf?: (index: number) => number;
}

/** Rows one below the other, of which those beyond the first two portions are drawn bit by bit. */
export function InPortions({ count, renderRow, weightOf }: Props) {
    const starts = portionStarts(count, weightOf);
    // A list that is still being written keeps what is drawn of it.
    return useProgressiveRows(starts, AT_ONCE, 1, null).map((from, at) => (
        <Portion key={from} from={from} to={starts[at + 1] ?? count} renderRow={renderRow} />
    ));
}

const Portion = memo(({ from, to, renderRow }: { from: number; to: number; renderRow: Props['renderRow'] }) =>
    Array.from({ length: to - from }, (_, at) => renderRow(from + at)),
);
