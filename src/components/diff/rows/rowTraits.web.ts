import type { TextProps, TextStyle, ViewStyle } from 'react-native';
import type { RowTraits } from './rowTraits.types';

const ROLES = { add: { role: 'insertion' }, del: { role: 'deletion' }, ctx: undefined };

export const rowTraits: RowTraits = {
    keepBlanks: { whiteSpace: 'pre' } as TextStyle,
    numberOfLines: undefined,
    flat: { position: 'static' },
    skipUnseen: { contentVisibility: 'auto' } as ViewStyle,
    nameChange: ({ type }) => ROLES[type] as TextProps | undefined,
};
