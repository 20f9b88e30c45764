import { memo, type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { ScrollView, useWindowDimensions, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import { BLOCK_LINES, ROW_HEIGHT } from './codeText';
import type { Lines } from './linesOf';

const BLOCK_HEIGHT = BLOCK_LINES * ROW_HEIGHT;
/** Above and below the screen, for a finger that is quicker than the drawing. */
const SPARE_BLOCKS = Math.ceil(600 / BLOCK_HEIGHT);

interface LineWindowProps {
    lines: Lines;
    /** Where the view goes whenever this or the lines change. */
    jumpTo?: number;
    /** Draws `BLOCK_LINES` lines from this one on, each `ROW_HEIGHT` high. */
    renderBlock: (firstLine: number) => ReactNode;
}

/** Lines that scroll both ways, of which only those near the screen exist. Their places are computed, not measured. */
export function LineWindow({ lines, jumpTo, renderBlock }: LineWindowProps) {
    const scroller = useRef<ScrollView>(null);
    const blocksInSight = Math.ceil(useWindowDimensions().height / BLOCK_HEIGHT) + 1;
    const blockCount = Math.ceil(lines.length / BLOCK_LINES);
    const [topBlock, setTopBlock] = useState(Math.floor((jumpTo ?? 0) / BLOCK_HEIGHT));
    // The widest line so far: the view must not slip sideways when that line leaves.
    const [width, setWidth] = useState(0);
    const widen = useCallback((found: number) => setWidth((widest) => Math.max(widest, Math.floor(found))), []);
    const isLaidOut = width > 0;
    const height = lines.length * ROW_HEIGHT;
    useEffect(() => {
        if (jumpTo === undefined || !isLaidOut) return;
        const y = Math.min(jumpTo, lines.length * ROW_HEIGHT);
        const frame = requestAnimationFrame(() => scroller.current?.scrollTo({ y, animated: false }));
        return () => cancelAnimationFrame(frame);
    }, [jumpTo, lines, isLaidOut]);

    const first = Math.max(0, Math.min(topBlock, blockCount - blocksInSight) - SPARE_BLOCKS);
    const end = Math.min(blockCount, topBlock + blocksInSight + SPARE_BLOCKS);
    const blocks = Array.from({ length: end - first }, (_, index) => (first + index) * BLOCK_LINES);
    return (
        <ScrollView
            ref={scroller}
            testID="file-lines"
            style={styles.scroller}
            contentContainerStyle={styles.content}
            scrollEventThrottle={16}
            onScroll={({ nativeEvent }) =>
                setTopBlock(Math.max(0, Math.floor(nativeEvent.contentOffset.y / BLOCK_HEIGHT)))
            }
        >
            <HorizontalScrollView contentContainerStyle={styles.wide}>
                <View style={[styles.wide, { height, paddingTop: first * BLOCK_HEIGHT, minWidth: width }]}>
                    {blocks.map((firstLine) => (
                        <Block key={firstLine} firstLine={firstLine} render={renderBlock} onWidth={widen} />
                    ))}
                </View>
            </HorizontalScrollView>
        </ScrollView>
    );
}

interface BlockProps {
    firstLine: number;
    render: LineWindowProps['renderBlock'];
    onWidth: (width: number) => void;
}

const Block = memo(({ firstLine, render, onWidth }: BlockProps) => (
    <View style={styles.block} onLayout={({ nativeEvent }) => onWidth(nativeEvent.layout.width)}>
        {render(firstLine)}
    </View>
));

const styles = StyleSheet.create((_, rt) => ({
    scroller: { flex: 1, _web: { overflowAnchor: 'none' } },
    content: { flexGrow: 1, paddingTop: 8, paddingBottom: 16 + rt.insets.bottom },
    wide: { flexGrow: 1 },
    // Contained, so that a browser keeps what it has painted of one block when another comes.
    block: { maxHeight: BLOCK_HEIGHT, _web: { contain: 'content' } },
}));
