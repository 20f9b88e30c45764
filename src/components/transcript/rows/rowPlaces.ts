import type { PlacedRows } from '../scroll/scrollTracker';

/** What a row counts as until it has been drawn. */
export const GUESSED_HEIGHT = 80;

/** So far beyond the screen's edges rows are drawn ahead of the finger. */
export const AHEAD = 350;
/** And so far they stay: a row near the limit is not drawn and dropped by turns. */
const KEPT = 550;

/** Rows that follow each other, by index. Both ends belong to it. */
export interface Span {
    first: number;
    last: number;
}

/** The part of the list that is on the screen. */
export interface Sight {
    offsetY: number;
    viewportHeight: number;
}

export function placeRows(items: readonly { id: string }[], heightOf: (id: string) => number): PlacedRows {
    const edges: number[] = [];
    for (const { id } of items) edges.push((edges.at(-1) ?? 0) + heightOf(id));
    return { count: items.length, idAt: (index) => items[index]!.id, edgeAt: (index) => edges[index] ?? 0 };
}

/** The row that lies so far from the newest end, or the nearest one. */
function rowAt({ count, edgeAt }: PlacedRows, distance: number): number {
    let [low, high] = [0, count - 1];
    while (low < high) {
        const middle = (low + high) >> 1;
        if (edgeAt(middle) > distance) high = middle;
        else low = middle + 1;
    }
    return low;
}

export function spanAround(rows: PlacedRows, { offsetY, viewportHeight }: Sight, reach: number): Span {
    return { first: rowAt(rows, offsetY - reach), last: rowAt(rows, offsetY + viewportHeight + reach) };
}

export const covers = (outer: Span, inner: Span): boolean => outer.first <= inner.first && outer.last >= inner.last;

/** The rows within reach, and those beside them that are drawn already. */
export function chooseSpan(rows: PlacedRows, sight: Sight, reach: number, drawnIds: ReadonlySet<string>): Span {
    let { first, last } = spanAround(rows, sight, reach);
    const kept = spanAround(rows, sight, KEPT);
    for (let index = kept.first; index <= kept.last; index++) {
        if (!drawnIds.has(rows.idAt(index))) continue;
        first = Math.min(first, index);
        last = Math.max(last, index);
    }
    return { first, last };
}

/** The blank room that stands for the rows at both sides of a span. */
export function roomBeside({ count, edgeAt }: PlacedRows, { first, last }: Span) {
    return { newer: edgeAt(first - 1), older: edgeAt(count - 1) - edgeAt(last) };
}
