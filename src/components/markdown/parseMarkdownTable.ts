import type { MarkdownBlock, MarkdownSpan } from './markdownTypes';
import { parseMarkdownSpans } from './parseMarkdownSpans';

/** A bar after a backslash is text. */
const BAR = /(?<!\\)\|/g;

/** What stands between the bars of a line. A bar at either end only closes the row. */
function splitAtBars(line: string): string[] {
    const pieces = line.split(BAR);
    if (!pieces[0]?.trim()) pieces.shift();
    if (!pieces.at(-1)?.trim()) pieces.pop();
    return pieces;
}

/**
 * The cells of a line. Where they are more than the columns, some bars are text: first those in inline code, as in
 * "`ps | grep node`", and then those in the last column.
 */
export function splitTableRow(line: string, columns = Number.POSITIVE_INFINITY): string[] {
    let cells = splitAtBars(line);
    if (cells.length > columns) cells = splitAtBars(line.replace(/`[^`]+`/g, (code) => code.replace(BAR, '\\|')));
    if (cells.length > columns) cells.push(cells.splice(columns - 1).join('|'));
    return cells.map((cell) => cell.replaceAll('\\|', '|').trim());
}

const parseCells = (cells: string[]): MarkdownSpan[][] => cells.map((cell) => parseMarkdownSpans(cell, false));

/** The first line from `from` on that is not blank, or the line count. */
export function nextWrittenLine(lines: string[], from: number): number {
    let index = from;
    while (index < lines.length && !lines[index]?.trim()) index++;
    return index;
}

/** An item of a list or a heading. It ends a table even if a bar stands in its code. */
const NO_ROW = /^\s*(?:[-*+]|\d+\.|#{1,6})\s+[^\s|]/;

const isSeparator = (line = ''): boolean => line.includes('|') && line.includes('-') && /^[|:=\s-]+$/.test(line);

interface Table {
    block: MarkdownBlock;
    /** The line after the table. */
    next: number;
    /** The line that shows that the table ends there. */
    settledBy: number;
}

/** The table whose head is the line at `first`. Null when no separator line follows the head. */
export function parseMarkdownTable(lines: string[], first: number): Table | null {
    const separator = nextWrittenLine(lines, first + 1);
    if (!isSeparator(lines[separator])) return null;
    const headers = parseCells(splitTableRow(lines[first] ?? ''));
    if (headers.length === 0) return null;

    const rows: MarkdownSpan[][][] = [];
    let next = separator + 1;
    let settledBy: number;
    for (;;) {
        const index = nextWrittenLine(lines, next);
        const line = lines[index];
        settledBy = index;
        if (!line?.includes('|') || NO_ROW.test(line)) break;
        // After a blank line a sentence may have a bar too, and the next table may begin.
        if (index > next) {
            if (!line.trimStart().startsWith('|')) break;
            settledBy = nextWrittenLine(lines, index + 1);
            if (isSeparator(lines[settledBy])) break;
        }
        const cells = splitTableRow(line, headers.length);
        if (cells.length > 0) rows.push(parseCells(cells));
        next = index + 1;
    }
    return { block: { type: 'table', headers, rows }, next, settledBy };
}
