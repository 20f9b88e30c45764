import { PixelRatio } from 'react-native';
import type { CodeTraits } from './codeTraits.types';
import { LINE_HEIGHT } from './fileLines';

const rowHeight = PixelRatio.roundToNearestPixel(LINE_HEIGHT * PixelRatio.getFontScale());

export const codeTraits: CodeTraits = {
    rowHeight,
    // Android rounds the height of each line in a text up to whole pixels, so that a block would outgrow its place by
    // half a pixel a line. So a row is whole pixels high, and the text asks for slightly less.
    lineHeight: rowHeight - 0.01,
    blockLines: 25,
    contained: {},
    breaking: {},
};
