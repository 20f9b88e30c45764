import { memo, type ReactNode } from 'react';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';

/** No usual answer has more, so none comes in pieces. */
const AT_ONCE = 100;
const PORTION = 50;

interface Props {
    count: number;
    /** Gives each row its key. */
    renderRow: (index: number) => ReactNode;
}

/** Rows one below the other, of which those beyond the first hundred are drawn bit by bit. */
export function InPortions({ count, renderRow }: Props) {
    const starts = Array.from({ length: Math.ceil(count / PORTION) }, (_, at) => at * PORTION);
    // A list that is still being written keeps what is drawn of it.
    return useProgressiveRows(starts, AT_ONCE / PORTION, 1, null).map((from) => (
        <Portion key={from} from={from} to={Math.min(count, from + PORTION)} renderRow={renderRow} />
    ));
}

const Portion = memo(({ from, to, renderRow }: { from: number; to: number; renderRow: Props['renderRow'] }) =>
    Array.from({ length: to - from }, (_, at) => renderRow(from + at)),
);
