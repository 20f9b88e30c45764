/*
 * Walks the syntax runs and the changed ranges of one line together. Neighbouring pieces of equal
 * kind and emphasis become one span. Ranges must be in order and must not overlap.
 */
import type { DiffSpan } from '../model';
import type { SyntaxKind, SyntaxRun } from '../syntax/highlightLines';
import type { EmphasisRange } from './emphasis';

/** Cuts a line wherever its colour changes or a changed word begins or ends. What no run covers stays plain. */
export function mergeSpans(
    text: string,
    runs: readonly SyntaxRun[],
    ranges: readonly EmphasisRange[] | undefined,
    emphasis: 1 | 2,
): DiffSpan[] {
    const spans: DiffSpan[] = [];
    let at = 0;
    const appendUpTo = (end: number, k: SyntaxKind, e: DiffSpan['e']) => {
        if (end <= at) return;
        const t = text.slice(at, end);
        const last = spans.at(-1);
        if (last?.k === k && last.e === e) last.t += t;
        else spans.push({ t, k, e });
        at = end;
    };
    let next = 0;
    for (const { k, n } of runs) {
        const runEnd = Math.min(at + n, text.length);
        for (let range = ranges?.[next]; range && range[0] < runEnd; range = ranges?.[++next]) {
            appendUpTo(range[0], k, 0);
            appendUpTo(Math.min(range[1], runEnd), k, emphasis);
            // A range that outlasts its run stays current for the next: runs of 3 and 5 with range
            // [2, 6] give cuts at 2, 3 and 6.
            if (range[1] > runEnd) break;
        }
        appendUpTo(runEnd, k, 0);
    }
    // Text behind the last run gets no emphasis, even within a range.
    appendUpTo(text.length, 'plain', 0);
    return spans;
}
