import { memo, type ReactNode, useCallback, useDeferredValue, useEffect, useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { createStore, type StoreApi, useStore } from 'zustand';
import { View } from '@/components/diff/rows/bareViews';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import { Text } from '@/components/kit/Text';
import { BLOCK_LINES, codeBlock, ownWidth, ROW_HEIGHT } from './codeText';
import type { Lines } from './linesOf';
import { linesStyles } from './linesStyles';
import { useCopiedLines } from './useCopiedLines';

const BLOCK_HEIGHT = BLOCK_LINES * ROW_HEIGHT;
/** How many blocks are drawn above and below the screen, for a finger that scrolls faster than lines are drawn. */
const SPARE_BLOCKS = Math.ceil(600 / BLOCK_HEIGHT);

const blockAt = (y: number) => Math.max(0, Math.floor(y / BLOCK_HEIGHT));

interface LineWindowProps {
    lines: Lines;
    /** Shown below the lines. */
    rest?: string | null;
    /** The offset to scroll to whenever this or the lines change. */
    jumpTo?: number;
    /**
     * Makes all lines as wide as the widest, for lines with a background. Other lines keep their own width, and need no
     * new layout when a wider one appears.
     */
    stretches?: boolean;
    /** Draws `BLOCK_LINES` lines from this one on, each `ROW_HEIGHT` high. */
    renderBlock: (firstLine: number) => ReactNode;
}

/** Lines that scroll both ways, of which only those near the screen exist. Their places are computed, not measured. */
export function LineWindow({ lines, rest, jumpTo, stretches = false, renderBlock }: LineWindowProps) {
    const scroller = useRef<ScrollView>(null);
    // A store and not state, so that scrolling renders only the blocks, not the scroll views around them.
    const [topBlock] = useState(() => createStore(() => blockAt(jumpTo ?? 0)));
    // The width of the widest line so far: otherwise the view would slip sideways when that line is unmounted.
    const [width, setWidth] = useState(0);
    const widen = useCallback((found: number) => setWidth((widest) => Math.max(widest, Math.floor(found))), []);
    const isLaidOut = width > 0;
    useEffect(() => {
        if (jumpTo === undefined || !isLaidOut) return;
        const y = Math.min(jumpTo, lines.length * ROW_HEIGHT);
        const frame = requestAnimationFrame(() => scroller.current?.scrollTo({ y, animated: false }));
        return () => cancelAnimationFrame(frame);
    }, [jumpTo, lines, isLaidOut]);

    return (
        <ScrollView
            ref={scroller}
            testID="file-lines"
            style={linesStyles.scroller}
            contentContainerStyle={linesStyles.content}
            scrollEventThrottle={16}
            onScroll={({ nativeEvent }) => topBlock.setState(blockAt(nativeEvent.contentOffset.y))}
        >
            <HorizontalScrollView contentContainerStyle={styles.wide}>
                <Blocks
                    top={topBlock}
                    lines={lines}
                    width={width}
                    stretches={stretches}
                    render={renderBlock}
                    onWidth={widen}
                />
            </HorizontalScrollView>
            {rest ? <Text style={styles.rest}>{rest}</Text> : null}
        </ScrollView>
    );
}

interface Drawing {
    stretches: boolean;
    render: LineWindowProps['renderBlock'];
    onWidth: (width: number) => void;
}

function Blocks({ top, lines, width, ...drawing }: Drawing & { top: StoreApi<number>; lines: Lines; width: number }) {
    // Deferred, so that new lines are not rendered within the frame that scrolls.
    const topBlock = useDeferredValue(useStore(top));
    const blocksInSight = Math.ceil(useLayoutDimensions().height / BLOCK_HEIGHT) + 1;
    const blockCount = Math.ceil(lines.length / BLOCK_LINES);
    const first = Math.max(0, Math.min(topBlock, blockCount - blocksInSight) - SPARE_BLOCKS);
    const end = Math.min(blockCount, topBlock + blocksInSight + SPARE_BLOCKS);
    const blocks = Array.from({ length: end - first }, (_, index) => (first + index) * BLOCK_LINES);
    const { view, held } = useCopiedLines(lines);
    const isAway = (line: number) => line < first * BLOCK_LINES || line >= end * BLOCK_LINES;
    const drawn = [...blocks, ...held.filter((line) => isAway(line) && line < lines.length)].sort((a, b) => a - b);
    return (
        <View
            ref={view}
            style={{
                flexGrow: 1,
                height: lines.length * ROW_HEIGHT,
                paddingTop: first * BLOCK_HEIGHT,
                minWidth: width,
            }}
        >
            {drawn.map((firstLine) => (
                <Block key={firstLine} firstLine={firstLine} isApart={isAway(firstLine)} {...drawing} />
            ))}
        </View>
    );
}

interface BlockProps extends Drawing {
    firstLine: number;
    /** Stands in its place by itself, far from the other blocks. */
    isApart: boolean;
}

const Block = memo(({ firstLine, isApart, stretches, render, onWidth }: BlockProps) => (
    <View
        style={[codeBlock, !stretches && ownWidth, isApart && { position: 'absolute', top: firstLine * ROW_HEIGHT }]}
        onLayout={({ nativeEvent }) => onWidth(nativeEvent.layout.width)}
    >
        {render(firstLine)}
    </View>
));

const styles = StyleSheet.create((theme) => ({
    wide: { flexGrow: 1 },
    rest: { padding: 16, fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
}));
