import { PixelRatio, StyleSheet, type ViewStyle } from 'react-native';
import { rowTraits } from '@/components/diff/rows/rowTraits';
import { Typography } from '@/constants/Typography';
import { codeTraits } from './codeTraits';

export const { rowHeight: ROW_HEIGHT, blockLines: BLOCK_LINES } = codeTraits;

/**
 * Rows have a fixed height, which grows with the system's letter size, as it is when the app starts. The texts grow
 * here with them, and must not grow a second time.
 */
export const { codeText } = StyleSheet.create({
    codeText: {
        ...Typography.mono(),
        ...rowTraits.keepBlanks,
        ...rowTraits.flat,
        fontSize: 14 * PixelRatio.getFontScale(),
        lineHeight: codeTraits.lineHeight,
        includeFontPadding: false,
    },
});

/** For a text whose lines break at the edge of the screen. */
export const { breaking } = StyleSheet.create({ breaking: { paddingHorizontal: 16, ...codeTraits.breaking } });

export const { codeBlock, ownWidth } = StyleSheet.create<Record<'codeBlock' | 'ownWidth', ViewStyle>>({
    codeBlock: { maxHeight: BLOCK_LINES * ROW_HEIGHT, ...codeTraits.contained },
    ownWidth: { alignSelf: 'flex-start' },
});
