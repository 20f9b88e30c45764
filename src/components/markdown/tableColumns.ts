import type { MarkdownSpan } from './markdownTypes';

/** Average width of a character, and the fixed one of inline code. */
const CHARACTER = 8.5;
const CODE_CHARACTER = 9.6;

function spansWidth(spans: MarkdownSpan[]): number {
    return spans.reduce(
        (width, { text, styles }) => width + text.length * (styles.includes('code') ? CODE_CHARACTER : CHARACTER),
        0,
    );
}

/** As wide as the longest cell of the column needs, within limits. The head says how many columns there are. */
export function tableColumnWidths(headers: MarkdownSpan[][], rows: MarkdownSpan[][][]): number[] {
    const widest = headers.map(spansWidth);
    for (const row of rows) {
        row.slice(0, headers.length).forEach((cell, column) => {
            widest[column] = Math.max(widest[column] ?? 0, spansWidth(cell));
        });
    }
    return widest.map((width) => Math.min(360, Math.max(80, width + 24)));
}
