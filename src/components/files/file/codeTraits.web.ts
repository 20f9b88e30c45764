import { PixelRatio, type TextStyle, type ViewStyle } from 'react-native';
import type { CodeTraits } from './codeTraits.types';
import { LINE_HEIGHT } from './fileLines';

const rowHeight = LINE_HEIGHT * PixelRatio.getFontScale();

export const codeTraits: CodeTraits = {
    rowHeight,
    lineHeight: rowHeight,
    blockLines: 10,
    contained: { contain: 'content' } as ViewStyle,
    // Each line has a direction of its own, so that one in Arabic does not turn its neighbours round.
    breaking: { whiteSpace: 'pre-wrap', unicodeBidi: 'plaintext' } as TextStyle,
};
