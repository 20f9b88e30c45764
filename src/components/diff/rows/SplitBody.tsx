import { memo, useMemo } from 'react';
import type { DiffLineRow, DiffRow } from '@/diff/model';
import { buildSplitRows, type SplitRow } from '@/diff/rows/splitRows';
import { codeCell, gutterCell } from './cells';
import { LineView } from './LineText';
import { RowBlocks } from './RowBlocks';
import type { RowLook } from './useRowLook';
import { DiffRowInline } from './WrappedBody';

/** The old side at the left, the new one at the right. */
export function SplitBody({ rows, look }: { rows: readonly DiffRow[]; look: RowLook }) {
    const splitRows = useMemo(() => buildSplitRows(rows), [rows]);
    return <RowBlocks rows={splitRows} look={look} Row={FullOrPair} />;
}

/**
 * Each step of mounting makes new pairs, but the lines in them stay the same objects, so their cells are not drawn
 * again.
 */
function FullOrPair({ row, look }: { row: SplitRow; look: RowLook }) {
    if (row.kind === 'full') return <DiffRowInline row={row.row} look={look} />;
    return <DiffSplitRow left={row.left} right={row.right} look={look} />;
}

const DiffSplitRow = memo(({ left, right, look }: { left?: DiffLineRow; right?: DiffLineRow; look: RowLook }) => (
    <LineView style={look.styles.row}>
        <DiffSplitCell row={left} side="old" look={look} />
        <LineView style={look.styles.divider} />
        <DiffSplitCell row={right} side="new" look={look} />
    </LineView>
));

function DiffSplitCell({ row, side, look }: { row?: DiffLineRow; side: 'old' | 'new'; look: RowLook }) {
    if (!row) return <LineView style={look.styles.emptyHalf} />;
    return (
        <LineView style={look.styles.half}>
            {gutterCell({ row, look, wraps: true }, side)}
            {codeCell({ row, look, wraps: true })}
        </LineView>
    );
}
