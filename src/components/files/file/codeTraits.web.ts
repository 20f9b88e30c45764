import type { ViewStyle } from 'react-native';
import type { CodeTraits } from './codeTraits.types';
import { LINE_HEIGHT } from './fileLines';

export const codeTraits: CodeTraits = {
    rowHeight: LINE_HEIGHT,
    lineHeight: LINE_HEIGHT,
    blockLines: 10,
    contained: { contain: 'content' } as ViewStyle,
};
