import { characterBoundary } from '@/utils/strings/characterBoundary';
import { columnsOf } from '@/utils/strings/columnsOf';
import type { DiffRow, DiffSpan } from '../model';

export const MARKERS = { add: '+', del: '−', ctx: '' };

/** How many characters of a line are drawn: a minified line would make the column a million points wide. */
export const LONGEST_DRAWN = 5000;

/**
 * Room for the line numbers, at least two digits of them, and two characters for the marker. Without line numbers, room
 * for the three dots beside a hunk's header.
 */
export function gutterWidthFor(charWidth: number, maxLineNo: number, showLineNumbers: boolean): number {
    if (!showLineNumbers) return Math.ceil(3 * charWidth);
    return Math.ceil((Math.max(2, String(maxLineNo).length) + 2) * charWidth) + 12;
}

/** What is drawn of a line: all of it, or its start and "…". */
export function drawnSpans(spans: readonly DiffSpan[]): readonly DiffSpan[] {
    let room = LONGEST_DRAWN;
    for (const [index, span] of spans.entries()) {
        if (span.t.length > room) {
            const start = { ...span, t: span.t.slice(0, characterBoundary(span.t, room)) };
            return [...spans.slice(0, index), start, { t: '…', k: 'plain', e: 0 }];
        }
        room -= span.t.length;
    }
    return spans;
}

/** How many columns the widest row needs, so that the end of each can be scrolled to. */
export function drawnColumns(rows: readonly DiffRow[]): number {
    let widest = 0;
    for (const row of rows) {
        const all = row.kind !== 'hunk' && 'text' in row ? row.text : '';
        if (all.length * 2 <= widest) continue;
        widest = Math.max(widest, columnsOf(all.slice(0, LONGEST_DRAWN + 1)));
    }
    return widest;
}
