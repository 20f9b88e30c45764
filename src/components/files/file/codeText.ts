import { PixelRatio, Platform, StyleSheet, type ViewStyle } from 'react-native';
import { rowTraits } from '@/components/diff/rows/rowTraits';
import { Typography } from '@/constants/Typography';
import { LINE_HEIGHT } from './fileLines';

// Android rounds each line of a text up to whole pixels, and a block would outgrow its place by half a pixel a line. So
// a row is whole pixels high there, and the text asks for a hair less.
const roundsLinesUp = Platform.OS === 'android';
export const ROW_HEIGHT = roundsLinesUp ? PixelRatio.roundToNearestPixel(LINE_HEIGHT) : LINE_HEIGHT;

/** Lines come and go in blocks of so many. The fewer, the shorter each step, but the phone selects within one only. */
export const BLOCK_LINES = Platform.OS === 'web' ? 10 : 25;

export const { codeText } = StyleSheet.create({
    codeText: {
        ...Typography.mono(),
        ...rowTraits.keepBlanks,
        ...rowTraits.flat,
        fontSize: 14,
        lineHeight: roundsLinesUp ? ROW_HEIGHT - 0.01 : ROW_HEIGHT,
        includeFontPadding: false,
    },
});

export const { codeBlock, ownWidth } = StyleSheet.create<Record<'codeBlock' | 'ownWidth', ViewStyle>>({
    // Contained, so that a browser keeps what it has painted of one block when another comes.
    codeBlock: {
        maxHeight: BLOCK_LINES * ROW_HEIGHT,
        ...(Platform.OS === 'web' && { contain: 'content' }),
    },
    ownWidth: { alignSelf: 'flex-start' },
});
