export type MarkdownStyle = 'bold' | 'italic' | 'code';

/** One piece of a line in one style, its markers removed. */
export interface MarkdownSpan {
    styles: MarkdownStyle[];
    text: string;
    url: string | null;
}

export interface MarkdownListItem {
    /** The indent in steps of two blanks, so that bullets below a numbered step stand further in than its number. */
    depth: number;
    spans: MarkdownSpan[];
}

export interface MarkdownNumberedItem extends MarkdownListItem {
    /** The number as it is written in the text. */
    number: number;
}

export type MarkdownBlock =
    | { type: 'text'; content: MarkdownSpan[] }
    | { type: 'header'; level: 1 | 2 | 3 | 4 | 5 | 6; content: MarkdownSpan[] }
    | { type: 'horizontal-rule' }
    | { type: 'list'; items: MarkdownListItem[] }
    | { type: 'numbered-list'; items: MarkdownNumberedItem[] }
    | { type: 'code-block'; language: string | null; content: string }
    | { type: 'options'; items: string[] }
    | { type: 'table'; headers: MarkdownSpan[][]; rows: MarkdownSpan[][][] }
    | { type: 'image'; alt: string; url: string };

/** Where a block lies in its text. */
export interface BlockBoundary {
    /** Offset of its first line. */
    start: number;
    /** Offset of the first line that it did not take. */
    end: number;
    /** Whether the block stays as it is, whatever is appended to the text. */
    terminated: boolean;
}
