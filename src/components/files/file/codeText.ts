import { StyleSheet } from 'react-native';
import { rowTraits } from '@/components/diff/rows/rowTraits';
import { Typography } from '@/constants/Typography';
import { LINE_HEIGHT } from './fileLines';

export const { codeText } = StyleSheet.create({
    codeText: {
        ...Typography.mono(),
        ...rowTraits.keepBlanks,
        fontSize: 14,
        lineHeight: LINE_HEIGHT,
        includeFontPadding: false,
    },
});
