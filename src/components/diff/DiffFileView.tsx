import { memo, use, useMemo, useRef, useState } from 'react';
import { PixelRatio, StyleSheet } from 'react-native';
import { useRowsPlacedWith } from '@/components/kit/list/useRowsPlacedWith';
import type { DiffFile, DiffHunkRow, DiffLineRow } from '@/diff/model';
import { isProse } from '@/diff/rows/prose';
import { selectVisibleRows } from '@/diff/rows/visibleRows';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';
import { useSyntaxPriority } from './colouring/DiffSyntaxCell';
import { usePreparedSyntax } from './colouring/usePreparedSyntax';
import { useSyntaxExpansion } from './colouring/useSyntaxExpansion';
import { OpensLines } from './OpensLines';
import { View } from './rows/bareViews';
import { MonoProbe } from './rows/MonoProbe';
import { RowWindow } from './rows/rowWindow';
import { ScrollBody } from './rows/ScrollBody';
import { SplitBody } from './rows/SplitBody';
import { DEFAULT_DIFF_FONT_SIZE, useDiffMetrics } from './rows/useDiffMetrics';
import { useKeptLine } from './rows/useKeptLine';
import { useRowLook } from './rows/useRowLook';
import { WrappedBody } from './rows/WrappedBody';
import { ShowMoreBar } from './ShowMoreBar';
import { useDiffPalette } from './useDiffPalette';

export interface DiffFileViewProps {
    file: DiffFile;
    fontSize?: number;
    showLineNumbers?: boolean;
    /** Long lines break instead of scrolling sideways, as those of prose do anyway. */
    wrap?: boolean;
    /** Shows old and new side by side. Then `wrap` has no effect. */
    split?: boolean;
    showHunkHeaders?: boolean;
    /** How many rows show before the rest is folded away. */
    collapseAfter?: number;
    /** Folds exactly after `collapseAfter` rows, even in the middle of a run of changes. */
    foldsExactly?: boolean;
    selectable?: boolean;
    paddingVertical?: number;
    /** Like `onExpandContext`, this function should keep its identity: a new one draws all rows again. */
    onLineLongPress?: (row: DiffLineRow) => void;
    /** Called when the person wants to see the unchanged lines that a hunk's header hides. */
    onExpandContext?: (hunk: DiffHunkRow) => void;
}

/**
 * While the colours are awaited, a windowed body gets no rows: it keeps their room anyway, and draws them only once.
 */
const NO_ROWS: DiffFile['rows'] = [];
/** In a list, longer prose has rows of one height like code, so that only those near the screen are mounted. */
const MOST_LISTED = 600;
const FIRST_ROWS = 120;
const ROWS_PER_TURN = 200;

/** One file of a diff. The view stays unfolded when `file` is built anew, so each path needs a view of its own. */
export const DiffFileView = memo((props: DiffFileViewProps) => {
    const { file, fontSize = DEFAULT_DIFF_FONT_SIZE, showLineNumbers = true, showHunkHeaders = true } = props;
    const { collapseAfter = 400, foldsExactly = false, selectable = false, paddingVertical = 0 } = props;
    const { onLineLongPress, onExpandContext } = props;
    // How many rows were mounted when the person unfolded the file. They stay mounted, because the person is reading
    // the last of them.
    const [rowsBeforeExpansion, setRowsBeforeExpansion] = useState<number>();
    const expanded = rowsBeforeExpansion !== undefined;
    const visible = useMemo(
        () => selectVisibleRows(file.rows, { showHunkHeaders, expanded, collapseAfter, foldsExactly }),
        [file.rows, showHunkHeaders, expanded, collapseAfter, foldsExactly],
    );
    const priority = useSyntaxPriority();
    const { rows: coloured, pending } = usePreparedSyntax(file, visible.rows, priority);
    const isListed = use(RowWindow) !== null;
    const wraps = props.wrap || (isProse(file) && !(isListed && file.rows.length > MOST_LISTED));
    const Body = props.split ? SplitBody : wraps ? WrappedBody : null;
    // A windowed body mounts only the rows near the screen, so it takes all rows at once. So does any other in a list,
    // which may take the file away and bring it back above the lines that are being read.
    const isWindowed = isListed && !Body;
    const first = isListed ? coloured.length : Math.max(FIRST_ROWS, rowsBeforeExpansion ?? 0);
    // While the rows are hidden no more of them are mounted: that would delay the colours, and then all would be drawn
    // again.
    const rows = useProgressiveRows(coloured, first, pending ? 0 : ROWS_PER_TURN, visible.rows);
    const opensLines = use(OpensLines);
    const { expand, busy } = useSyntaxExpansion(file, priority > 0, () => {
        opensLines?.();
        setRowsBeforeExpansion(rows.length);
    });
    useRowsPlacedWith(expanded && rows.length);

    const palette = useDiffPalette();
    // Rows have a fixed height, which grows here with the system's letter size. Their texts must not grow a second
    // time.
    const metrics = useDiffMetrics(fontSize * PixelRatio.getFontScale());
    const gutterWidth = metrics.gutterWidth(file.maxLineNo, showLineNumbers);
    const body = useRef<View>(null);
    const expandContext = useKeptLine(
        { rows: file.rows, body, rowHeight: Body ? undefined : metrics.lineHeight },
        onExpandContext,
    );
    const look = useRowLook({
        palette,
        metrics,
        gutterWidth,
        showLineNumbers,
        selectable,
        onLineLongPress,
        onExpandContext: expandContext,
    });

    return (
        <View style={{ backgroundColor: palette.surface }}>
            <MonoProbe fontSize={metrics.fontSize} />
            <View
                ref={body}
                testID={pending ? 'diff-syntax-pending' : 'diff-syntax-ready'}
                aria-hidden={pending}
                // Otherwise a browser would let the keyboard's focus into the hidden rows.
                {...{ inert: pending }}
                // Otherwise the phone would remove this view when it becomes visible, and move all rows to its parent.
                collapsable={false}
                style={[pending && styles.hidden, Body && { paddingVertical }]}
            >
                {Body ? (
                    <Body rows={rows} look={look} />
                ) : (
                    <ScrollBody
                        rows={isWindowed && pending ? NO_ROWS : rows}
                        visibleRows={visible.rows}
                        look={look}
                        paddingVertical={paddingVertical}
                    />
                )}
            </View>
            {visible.hiddenCount > 0 && <ShowMoreBar count={visible.hiddenCount} busy={busy} onPress={expand} />}
        </View>
    );
});

const styles = StyleSheet.create({
    hidden: { opacity: 0, pointerEvents: 'none' },
});
