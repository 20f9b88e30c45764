import type { TextProps, TextStyle, ViewStyle } from 'react-native';
import type { DiffLineRow } from '@/diff/model';

/** Where the rows of a diff differ between the phone and a browser. */
export interface RowTraits {
    /** Keeps the blanks of a text that has one line. */
    keepBlanks: TextStyle;
    /** Ends a line that is too long in dots, as `numberOfLines` does on the phone. */
    shorten: TextStyle;
    /** Keeps a line of code from breaking. A browser needs only `keepBlanks`, and would pay for clipping each row. */
    numberOfLines: 1 | undefined;
    /** A browser paints each positioned text as a layer of its own. */
    flat: TextStyle;
    /** For a block of known height: it need not be laid out or painted while it is off the screen. */
    skipUnseen: ViewStyle;
    /** For a block of blocks: clipped by it, they would not be seen coming, and be drawn five in one frame. */
    seeAhead: ViewStyle;
    /** For what holds such blocks: around a flexible item that changes, a browser lays out the whole page again. */
    column: ViewStyle;
    /** For a long stretch of rows, so that a browser need not go over the others when its rows come and go. */
    ownLayer: ViewStyle;
    /** Whether code may be scrolled sideways. A browser keeps all fingers from a view that may not, also those that go up or down. */
    scrollsSideways(isWide: boolean): boolean;
    /** Has a line drawn in the order in which it runs, as a browser does by itself: an unseen mark before it, if any. */
    fromLeft(line: string): string;
    /** Tells a screen reader, which sees neither colours nor the gutter, that a line is added or removed. */
    nameChange(row: DiffLineRow): TextProps | undefined;
}
