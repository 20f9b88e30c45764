import type { TextStyle, ViewStyle } from 'react-native';

/** Where lines of code differ between the phone and a browser. */
export interface CodeTraits {
    /** The height of a row, and the `lineHeight` of its text. */
    rowHeight: number;
    lineHeight: number;
    /**
     * Lines are mounted and removed in blocks of this many. Smaller blocks make shorter steps, but on a phone a
     * selection cannot reach beyond its block.
     */
    blockLines: number;
    /** A style for blocks. With it, a browser keeps what it has painted of a block when another one is added. */
    contained: ViewStyle;
    /** For lines that break at the edge of the screen. */
    breaking: TextStyle;
}
