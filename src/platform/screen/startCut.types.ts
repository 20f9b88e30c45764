import type { ReactNode } from 'react';
import type { TextStyle } from 'react-native';

/**
 * How a line that is too long is cut at its beginning: a text with this style, `numberOfLines={1}` and
 * `ellipsizeMode="head"`, whose only child is what `line` returns.
 */
export interface StartCut {
    style: TextStyle;
    /** The line itself, read from left to right whatever its first letter is, as paths and addresses are. */
    line(text: string): ReactNode;
}
