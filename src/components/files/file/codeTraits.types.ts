import type { ViewStyle } from 'react-native';

/** Where lines of code differ between the phone and a browser. */
export interface CodeTraits {
    /** What a line takes, and what its text asks for. */
    rowHeight: number;
    lineHeight: number;
    /** Lines come and go in blocks of so many. The fewer, the shorter each step, but the phone selects within one only. */
    blockLines: number;
    /** For a block, so that a browser keeps what it has painted of one when another comes. */
    contained: ViewStyle;
}
