/*
 * Draws rows of equal height twice: as code inside a sideways scroller, and as a gutter laid over
 * its left edge. Both copies get the same rows and the same range from `useRowRange`, which
 * measures the outer view through `ref`, so they mount the same stretch and start it at the same
 * offset. The reserved size comes from `visibleRows` and the metrics in `look`, not from what is
 * mounted so far.
 */
import { memo, useMemo, useState } from 'react';
import { StyleSheet } from 'react-native';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import type { DiffRow } from '@/diff/model';
import { drawnColumns } from '@/diff/rows/geometry';
import { Text, View } from './bareViews';
import { codeCell, gutterCell, MessageCell } from './cells';
import { HunkBar } from './HunkBar';
import { RowsInRange } from './RowBlocks';
import { rowTraits } from './rowTraits';
import { useRowRange } from './rowWindow';
import { CODE_INDENT, type RowLook } from './useRowLook';

interface Props {
    /**
     * May be shorter than `visibleRows`: `RowsInRange` stops at its end even if the range reaches
     * further.
     */
    rows: readonly DiffRow[];
    /**
     * All rows that will be mounted, without colours. Their room is reserved from the start, so nothing moves while
     * they come.
     */
    visibleRows: readonly DiffRow[];
    look: RowLook;
    /**
     * Pads the code and moves the gutter down by as much, or the two would be out of line.
     */
    paddingVertical: number;
}

/**
 * All code scrolls sideways together, beside a gutter that stays. Code and gutter stay in line because every row has
 * the same height.
 */
export function ScrollBody({ rows, visibleRows, look, paddingVertical }: Props) {
    const { gutterWidth, metrics, palette } = look;
    const [viewportWidth, setViewportWidth] = useState(0);
    const columns = useMemo(() => drawnColumns(visibleRows), [visibleRows]);
    const contentWidth = Math.ceil((columns + 2) * metrics.charWidth) + CODE_INDENT;
    // True until the first layout, while the viewport width is 0. Later, 80 columns of 7.2 make
    // ceil(590.4) + 8 = 599, which scrolls in a view of 390 with a gutter of 40, as 599 > 350.
    const scrolls = contentWidth > Math.max(0, viewportWidth - gutterWidth);
    const height = visibleRows.length * metrics.lineHeight;
    const { ref, range } = useRowRange(visibleRows.length, metrics.lineHeight);
    return (
        <View ref={ref} onLayout={({ nativeEvent }) => setViewportWidth(nativeEvent.layout.width)}>
            <HorizontalScrollView
                scrollEnabled={rowTraits.scrollsSideways(scrolls)}
                showsHorizontalScrollIndicator={scrolls}
                contentContainerStyle={{ flexGrow: 1, paddingLeft: gutterWidth, paddingVertical }}
            >
                <View style={{ ...rowTraits.column, flexGrow: 1, width: contentWidth, height }}>
                    <RowsInRange
                        range={range}
                        rows={rows}
                        look={look}
                        Row={DiffRowCode}
                        rowHeight={metrics.lineHeight}
                    />
                </View>
            </HorizontalScrollView>
            <View
                aria-hidden
                style={[styles.gutter, { top: paddingVertical, width: gutterWidth, backgroundColor: palette.surface }]}
            >
                <RowsInRange range={range} rows={rows} look={look} Row={DiffRowGutter} rowHeight={metrics.lineHeight} />
            </View>
        </View>
    );
}

const DiffRowCode = memo(({ row, look }: { row: DiffRow; look: RowLook }) => {
    switch (row.kind) {
        case 'hunk':
            return <HunkBar row={row} look={look} />;
        case 'message':
            return <MessageCell row={row} look={look} wraps={false} />;
        case 'line':
            return codeCell({ row, look, wraps: false });
    }
});

const DiffRowGutter = memo(({ row, look }: { row: DiffRow; look: RowLook }) => {
    switch (row.kind) {
        case 'hunk':
            return (
                <Text allowFontScaling={false} selectable={false} style={look.styles.hunkGutter}>
                    ···
                </Text>
            );
        // An empty view of one row's height holds the message's place, or the gutter cells below
        // it would move up by a row.
        case 'message':
            return <View style={look.styles.emptyGutter} />;
        case 'line':
            return gutterCell({ row, look, wraps: false });
    }
});

/**
 * Touches pass through the gutter to the scroller beneath it, so a swipe that begins on a line
 * number still moves the code.
 */
const styles = StyleSheet.create({
    gutter: { ...rowTraits.column, position: 'absolute', left: 0, pointerEvents: 'none' },
});
