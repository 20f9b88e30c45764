import { type ComponentType, memo, type ReactNode, useEffect, useRef } from 'react';
import { View } from './bareViews';
import { layOutAhead } from './layOutAhead';
import { rowTraits } from './rowTraits';
import { BLOCK, type RowRange } from './rowWindow';
import type { RowLook } from './useRowLook';

/**
 * Blocks are grouped into larger ones, because a browser checks for each block that it has not skipped whether it is on
 * the screen.
 */
const LARGE_BLOCK = 10 * BLOCK;

interface Props<Item> {
    rows: readonly Item[];
    look: RowLook;
    Row: ComponentType<{ row: Item; look: RowLook }>;
    /** Only if all rows have the same height. */
    rowHeight?: number;
    size?: number;
}

/** Rows one under the other, in blocks: when more rows are mounted, the blocks before them are not drawn again. */
export function RowBlocks<Item extends { key: string }>({ rows, size = LARGE_BLOCK, ...rest }: Props<Item>) {
    const blocks = [];
    for (let start = 0; start < rows.length; start += size) {
        blocks.push(<Block key={start} rows={rows.slice(start, start + size)} size={size} {...rest} />);
    }
    return blocks;
}

/** How far a row is below the top of the view that holds only a `RowBlocks`. All rows have to be mounted. */
export function topOfRow(holder: View | null, index: number): number {
    const view = holder as unknown as Element | null;
    const largeBlock = view?.children[Math.floor(index / LARGE_BLOCK)];
    const block = largeBlock?.children[Math.floor((index % LARGE_BLOCK) / BLOCK)];
    const row = block?.children[index % BLOCK];
    return view && row ? row.getBoundingClientRect().top - view.getBoundingClientRect().top : 0;
}

/**
 * With a range, only its rows are mounted, each at the place that it would have among all rows. Their blocks are not
 * told the rows' height, without which none is skipped while unseen: all of them are about to be seen.
 */
export function RowsInRange<Item extends { key: string }>(
    props: Props<Item> & { rowHeight: number; range?: RowRange },
) {
    const { range, rows, rowHeight, ...rest } = props;
    if (!range) return <RowBlocks rows={rows} rowHeight={rowHeight} {...rest} />;
    const blocks = [];
    for (let start = range.start; start < Math.min(range.end, rows.length); start += BLOCK) {
        blocks.push(<Block key={start} {...rest} rows={rows.slice(start, start + BLOCK)} size={BLOCK} />);
    }
    return <View style={{ paddingTop: Math.min(range.start, rows.length) * rowHeight }}>{blocks}</View>;
}

const blockStyle = (count: number, size: number | undefined, rowHeight: number) => [
    rowTraits.skipUnseen,
    size !== BLOCK && [rowTraits.seeAhead, rowTraits.column],
    count === LARGE_BLOCK && rowTraits.ownLayer,
    { height: count * rowHeight },
];

function RowsOfBlock<Item extends { key: string }>(props: Props<Item>): ReactNode {
    const { rows, look, Row, rowHeight, size } = props;
    const ref = useRef<View>(null);
    useEffect(() => (rowHeight && size === BLOCK ? layOutAhead(ref.current) : undefined));
    return (
        <View ref={ref} style={rowHeight ? blockStyle(rows.length, size, rowHeight) : undefined}>
            {size === BLOCK ? (
                rows.map((row) => <Row key={row.key} row={row} look={look} />)
            ) : (
                <RowBlocks {...props} size={BLOCK} />
            )}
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
