import type { MarkdownSpan } from './markdownTypes';

/** Average width of a character, and the fixed one of inline code. */
const CHARACTER = 8.5;
const CODE_CHARACTER = 9.6;

function spansWidth(spans: MarkdownSpan[] | undefined): number {
    return (
        spans?.reduce(
            (width, { text, styles }) => width + text.length * (styles.includes('code') ? CODE_CHARACTER : CHARACTER),
            0,
        ) ?? 0
    );
}

/** As wide as the longest cell of the column needs, within limits. The head says how many columns there are. */
export function tableColumnWidths(headers: MarkdownSpan[][], rows: MarkdownSpan[][][]): number[] {
    return headers.map((header, column) => {
        const widest = rows.reduce((most, row) => Math.max(most, spansWidth(row[column])), spansWidth(header));
        return Math.min(360, Math.max(80, widest + 24));
    });
}
