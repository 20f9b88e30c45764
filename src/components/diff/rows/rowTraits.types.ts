import type { TextProps, TextStyle, ViewStyle } from 'react-native';
import type { DiffLineRow } from '@/diff/model';

/** Where the rows of a diff differ between the phone and a browser. */
export interface RowTraits {
    /** Keeps the blanks of a text with a single line. */
    keepBlanks: TextStyle;
    /** Ends a line that is too long in dots, as `numberOfLines` does on the phone. */
    shorten: TextStyle;
    /**
     * Keeps a line of code from breaking. A browser needs only `keepBlanks` for that, and would be slowed down by
     * clipping each row.
     */
    numberOfLines: 1 | undefined;
    /** Keeps a text unpositioned: a browser would paint each positioned text as a layer of its own. */
    flat: TextStyle;
    /** For a block of known height: it is not laid out or painted while it is off the screen. */
    skipUnseen: ViewStyle;
    /**
     * For a block that contains blocks. If it clipped them, they would be drawn only as they come into sight, five in
     * one frame.
     */
    seeAhead: ViewStyle;
    /**
     * For the view that holds such blocks. In a flexible one, a browser would lay out the whole page again when a block
     * changes.
     */
    column: ViewStyle;
    /** For a long stretch of rows: when its rows come and go, a browser need not go through the others. */
    ownLayer: ViewStyle;
    /**
     * Whether code may be scrolled sideways. In a browser a view that may not would also stop fingers that scroll up or
     * down.
     */
    scrollsSideways(isWide: boolean): boolean;
    /**
     * An invisible mark to put before a line, so that the phone draws the line from left to right. A browser does so
     * anyway.
     */
    fromLeft(line: string): string;
    /**
     * Props that tell a screen reader whether a line was added or removed, since it sees neither colours nor the
     * gutter.
     */
    nameChange(row: DiffLineRow): TextProps | undefined;
}
