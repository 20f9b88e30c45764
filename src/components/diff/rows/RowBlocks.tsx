import { type ComponentType, memo } from 'react';
import { View } from './bareViews';
import { rowTraits } from './rowTraits';
import type { RowLook } from './useRowLook';

/** Rows are mounted in multiples of this, so a step leaves the earlier blocks as they are. */
const BLOCK = 20;

interface Props<Item> {
    rows: readonly Item[];
    look: RowLook;
    Row: ComponentType<{ row: Item; look: RowLook }>;
    /** Given when all rows have it. */
    rowHeight?: number;
}

/** Rows one under the other, in blocks: a step of mounting costs its own rows, and not all before them again. */
export function RowBlocks<Item extends { key: string }>({ rows, ...rest }: Props<Item>) {
    const blocks = [];
    for (let start = 0; start < rows.length; start += BLOCK) {
        blocks.push(<Block key={start} rows={rows.slice(start, start + BLOCK)} {...rest} />);
    }
    return blocks;
}

function RowsOfBlock<Item extends { key: string }>({ rows, look, Row, rowHeight }: Props<Item>) {
    return (
        <View style={rowHeight ? [rowTraits.skipUnseen, { height: rows.length * rowHeight }] : undefined}>
            {rows.map((row) => (
                <Row key={row.key} row={row} look={look} />
            ))}
        </View>
    );
}

const Block = memo(
    RowsOfBlock,
    (before, now) =>
        before.look === now.look &&
        before.rows.length === now.rows.length &&
        before.rows.every((row, index) => row === now.rows[index]),
) as typeof RowsOfBlock;
