/*
 * Puts gutter and code side by side in one view for each line, so a line that breaks pushes the
 * rows below it down as a whole.
 */
import { memo } from 'react';
import type { DiffRow } from '@/diff/model';
import { codeCell, gutterCell, MessageCell } from './cells';
import { HunkBar } from './HunkBar';
import { LineView } from './LineText';
import { RowBlocks } from './RowBlocks';
import type { RowLook } from './useRowLook';

/** Long lines break, and nothing scrolls sideways. */
export function WrappedBody({ rows, look }: { rows: readonly DiffRow[]; look: RowLook }) {
    // Without a `rowHeight` the blocks set no height and skip nothing off the screen.
    return <RowBlocks rows={rows} look={look} Row={DiffRowInline} />;
}

export const DiffRowInline = memo(({ row, look }: { row: DiffRow; look: RowLook }) => {
    switch (row.kind) {
        case 'hunk':
            return <HunkBar row={row} look={look} />;
        case 'message':
            return <MessageCell row={row} look={look} wraps />;
        case 'line':
            // The gutter has no height of its own and stretches to the code, to three lines if the
            // code breaks into three.
            return (
                <LineView style={look.styles.row}>
                    {gutterCell({ row, look, wraps: true })}
                    {codeCell({ row, look, wraps: true })}
                </LineView>
            );
    }
});
