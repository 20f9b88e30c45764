/*
 * Gives the browser's side of `RowTraits`, mostly CSS that React Native's style types do not know,
 * hence the casts.
 */
import type { TextProps, TextStyle, ViewStyle } from 'react-native';
import type { RowTraits } from './rowTraits.types';

/**
 * Spreading undefined adds no props, so an unchanged line gets no role.
 */
const ROLES = { add: { role: 'insertion' }, del: { role: 'deletion' }, ctx: undefined };

/**
 * Strict containment ignores the content when sizing, so `skipUnseen` needs the height that
 * `blockStyle` sets.
 */
export const rowTraits: RowTraits = {
    keepBlanks: { whiteSpace: 'pre' } as TextStyle,
    shorten: { overflow: 'hidden', textOverflow: 'ellipsis' } as TextStyle,
    numberOfLines: undefined,
    flat: { position: 'static' },
    skipUnseen: { contentVisibility: 'auto', contain: 'strict' } as ViewStyle,
    seeAhead: { overflowClipMargin: '1500px' } as ViewStyle,
    column: { display: 'block' } as unknown as ViewStyle,
    ownLayer: { willChange: 'transform' } as ViewStyle,
    scrollsSideways: () => true,
    fromLeft: () => '',
    nameChange: ({ type }) => ROLES[type] as TextProps | undefined,
};
