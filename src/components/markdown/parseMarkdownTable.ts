import type { MarkdownBlock, MarkdownSpan } from './markdownTypes';
import { parseMarkdownSpans } from './parseMarkdownSpans';

/** The cells of a line. A bar at either end only closes the row, and one after a backslash is text. */
export function splitTableRow(line: string): string[] {
    const cells = line.split(/(?<!\\)\|/).map((cell) => cell.replaceAll('\\|', '|').trim());
    if (cells[0] === '') cells.shift();
    if (cells.at(-1) === '') cells.pop();
    return cells;
}

function parseRow(line: string): MarkdownSpan[][] {
    return splitTableRow(line).map((cell) => parseMarkdownSpans(cell, false));
}

/** The next line with a bar, passing over blank lines, or null when another line ends the table first. */
function nextTableLine(lines: string[], from: number): number | null {
    let index = from;
    while (index < lines.length && !lines[index]?.trim()) index++;
    return lines[index]?.includes('|') ? index : null;
}

function isSeparator(line: string): boolean {
    return line.includes('-') && /^[|:=\s-]+$/.test(line);
}

/** The table whose head is the line at `first`, and the line after it. Null when no separator line follows the head. */
export function parseMarkdownTable(lines: string[], first: number): { block: MarkdownBlock; next: number } | null {
    const separator = nextTableLine(lines, first + 1);
    if (separator === null || !isSeparator(lines[separator] ?? '')) return null;
    const headers = parseRow(lines[first] ?? '');
    if (headers.length === 0) return null;

    const rows: MarkdownSpan[][][] = [];
    let next = separator + 1;
    for (; next < lines.length; next++) {
        const line = lines[next] ?? '';
        if (line.includes('|')) {
            const row = parseRow(line);
            if (row.length > 0) rows.push(row);
        } else if (line.trim()) break;
    }
    return { block: { type: 'table', headers, rows }, next };
}
