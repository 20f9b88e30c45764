import { memo, useCallback, useMemo, useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { Text, View } from '@/components/diff/rows/bareViews';
import { rowTraits } from '@/components/diff/rows/rowTraits';
import { useDiffPalette } from '@/components/diff/useDiffPalette';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';
import { whenMounted } from '@/platform/screen/whenMounted';
import { breaking, codeText, ROW_HEIGHT } from './codeText';
import { codeTraits } from './codeTraits';
import { drawnLine, LONGEST_PARAGRAPH } from './fileLines';
import type { Lines } from './linesOf';
import { linesStyles } from './linesStyles';
import { ReadingPlace, type Size } from './readingPlace';
import { useCopiedLines } from './useCopiedLines';

/** On a phone a selection cannot reach beyond its block. */
const BLOCK_LINES = 25;
/** How many blocks are drawn at first. They fill a screen also if none of their lines breaks. */
const AT_ONCE = 4;

interface DocumentTextProps {
    lines: Lines;
    /** The number of the line to begin at. */
    line: number | null;
}

/**
 * Lines that break at the edge of the screen. All of them are drawn, the first at once and the others bit by bit: only
 * what is drawn has a height.
 */
export function DocumentText({ lines, line }: DocumentTextProps) {
    const scroller = useRef<ScrollView>(null);
    const sought = line === null ? 0 : Math.min(line, lines.length) - 1;
    const starts = useMemo(() => blockStarts(lines.length, sought), [lines.length, sought]);
    const [begin] = useState(() => starts.indexOf(sought));
    const [place] = useState(() => new ReadingPlace(begin, 2 * ROW_HEIGHT));
    // The blocks tell their sizes one after the other, so only the last offset is the right one.
    const newest = useRef(0);
    const measure = useCallback(
        (block: number, size: Size) => {
            const y = place.measured(block, size);
            if (y === undefined) return;
            newest.current = y;
            whenMounted(() => newest.current === y && scroller.current?.scrollTo({ y, animated: false }));
        },
        [place],
    );
    const drawn = useProgressiveRows(starts, begin + AT_ONCE, AT_ONCE, null);
    const { view } = useCopiedLines(lines, starts);
    return (
        <ScrollView
            ref={scroller}
            testID="file-lines"
            style={linesStyles.scroller}
            contentContainerStyle={linesStyles.content}
            scrollEventThrottle={16}
            // The phone would scroll to the beginning or the end of a block that is touched.
            scrollsChildToFocus={false}
            onScroll={({ nativeEvent }) => place.scrolled(nativeEvent.contentOffset.y, nativeEvent.contentSize.width)}
        >
            <View ref={view} style={rowTraits.column}>
                {drawn.map((first, at) => (
                    <Block
                        // biome-ignore lint/suspicious/noArrayIndexKey: a block is its place, whatever its text becomes
                        key={at}
                        at={at}
                        lines={lines}
                        first={first}
                        end={starts[at + 1]}
                        onSize={measure}
                    />
                ))}
            </View>
        </ScrollView>
    );
}

/** The first lines of the blocks. The sought line begins a block, so that its place is known. */
function blockStarts(count: number, sought: number): number[] {
    const starts = Array.from({ length: Math.ceil(count / BLOCK_LINES) }, (_, at) => at * BLOCK_LINES);
    if (sought % BLOCK_LINES > 0) starts.splice(Math.ceil(sought / BLOCK_LINES), 0, sought);
    return starts;
}

interface BlockProps {
    at: number;
    lines: Lines;
    first: number;
    end: number | undefined;
    onSize: (block: number, size: Size) => void;
}

const Block = memo(({ at, lines, first, end, onSize }: BlockProps) => {
    const { plain } = useDiffPalette().syntax;
    return (
        <View style={codeTraits.contained} onLayout={({ nativeEvent }) => onSize(at, nativeEvent.layout)}>
            <Text selectable allowFontScaling={false} style={[codeText, breaking, { color: plain }]}>
                {lines
                    .slice(first, end)
                    // A browser draws no empty line at the end of a text.
                    .map((text) => drawnLine(text, LONGEST_PARAGRAPH) || ' ')
                    .join('\n')}
            </Text>
        </View>
    );
});
