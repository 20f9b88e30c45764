/*
 * Checks the steps between a file's rows and the screen: folding, pairing side by side, and
 * measuring. Rows are built from short strings in which each character is the sign of one patch
 * line and "@" is a hunk header, with the index as key. The expected numbers follow from the
 * limits in the tested modules, so they change together with those.
 */
import { expect, test } from 'vitest';
import type { DiffRow } from '../model';
import { charWidths, recordProbeWidth } from './charWidths';
import { drawnColumns, drawnSpans, gutterWidthFor } from './geometry';
import { proseFold } from './prose';
import { buildSplitRows } from './splitRows';
import { hasSeveralHunks, selectVisibleRows } from './visibleRows';

const line = (text: string, type: 'add' | 'del' | 'ctx' = 'ctx', key = ''): DiffRow => ({
    kind: 'line',
    key,
    type,
    text,
    spans: [],
});

/** A row for each sign of a patch. */
const rowsOf = (signs: string): DiffRow[] =>
    [...signs].map((sign, index) =>
        sign === '@'
            ? { kind: 'hunk', key: `${index}`, text: '', section: '' }
            : line('', sign === '+' ? 'add' : sign === '-' ? 'del' : 'ctx', `${index}`),
    );

// Each case gives the signs, the settings that differ, and the rows shown and hidden. In "@  -++
// +" the cut moves from 4 to 6, where the run of changes ends.
test.each([
    ['as many as may show', '@  +', {}, 4, 0],
    ['one more', '@  + ', {}, 4, 1],
    ['a run of changes that begins at the cut', '@   ++', {}, 4, 2],
    ['a run across the cut', '@  -++ +', {}, 6, 2],
    ['a run to the end', '@  -++', {}, 6, 0],
    ['a run of more than 200', '+'.repeat(300), {}, 204, 96],
    ['a run that may be parted', '+'.repeat(300), { foldsExactly: true }, 4, 296],
    ['no more than the bar would cover', '++++++', { foldsExactly: true }, 6, 0],
    ['headers that do not count', '@  @  ', { showHunkHeaders: false }, 4, 0],
    ['unfolded', '@       ', { expanded: true }, 8, 0],
])('folding after 4 rows: %s', (_, signs, options, shown, hidden) => {
    const settings = { showHunkHeaders: true, expanded: false, collapseAfter: 4, ...options };
    const { rows, hiddenCount } = selectVisibleRows(rowsOf(signs), settings);
    expect([rows.length, hiddenCount]).toEqual([shown, hidden]);
});

// A row counts as one line plus a fiftieth of its columns. 400 columns make 9 lines, so 23 rows
// give 207 and the next one passes 210.
test.each([
    ['short lines', Array(60).fill('one'), 40],
    ['long paragraphs', Array(60).fill('word '.repeat(80)), 23],
    ['Chinese, which is wider', Array(60).fill('修复登录'.repeat(50)), 23],
    ['pictures written out', Array(9).fill('A'.repeat(200_000)), 2],
    ['few lines', ['one', 'two'], 2],
])('prose folds before what follows it is many screens away: %s', (_, texts, shown) => {
    expect(proseFold(texts.map((text) => line(text)))).toBe(shown);
});

test('what git says of a move above the only hunk makes it no second one', () => {
    const notice: DiffRow = { kind: 'message', key: 'n0', code: 'notice', text: 'rename from a.ts' };
    expect(['', '@ +', '@ +@-'].map((signs) => hasSeveralHunks([notice, ...rowsOf(signs)]))).toEqual([
        false,
        false,
        true,
    ]);
});

test('side by side, removed lines face the added lines that follow them', () => {
    // A pair's key names both sides, with "_" for an empty one. Row 6 is added before row 7 is
    // removed, so the two do not face each other.
    expect(buildSplitRows(rowsOf('@ --+ +-@')).map(({ key }) => key)).toEqual([
        '0',
        '1',
        '2|4',
        '3|_',
        '5',
        '_|6',
        '7|_',
        '8',
    ]);
});

test('the gutter grows with the line numbers', () => {
    // Two digits is the least: (2 + 2) * 7.2 is 28.8, rounded up to 29, plus 12 is 41.
    expect([0, 999, 1000].map((last) => gutterWidthFor(7.2, last, true))).toEqual([41, 48, 56]);
    // Without numbers, a sign and the three dots of a hunk's header have room.
    expect(gutterWidthFor(7.2, 1000, false)).toBe(22);
});

test('the first plausible width of a size is kept', () => {
    // At size 12, a probe of 50 characters must measure from 210 to 720. So 390 is the first to
    // pass, and 360 comes too late.
    for (const width of [0, Number.NaN, 200, 800, 390, 360]) recordProbeWidth(12, width);
    expect(charWidths.getState()).toEqual({ 12: 7.8 });
});

test('a line is drawn up to 5,000 units, never to half a character', () => {
    const drawn = (...texts: string[]) => drawnSpans(texts.map((t) => ({ t, k: 'plain', e: 0 }))).map(({ t }) => t);
    const start = 'a'.repeat(4998);
    expect(drawn(start, 'bc')).toEqual([start, 'bc']);
    // Two units are left for "b🙂", which has three. Cutting there would split the emoji, so only
    // "b" stays.
    expect(drawn(start, 'b🙂', 'c')).toEqual([start, 'b', '…']);
    // The one column above 5,000 has room for the "…".
    expect(drawnColumns([line('a'.repeat(200_000))])).toBe(5001);
    expect(drawnColumns([line('abcde'), line('文件名')])).toBe(6);
});
