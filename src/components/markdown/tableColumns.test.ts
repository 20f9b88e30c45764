import { expect, test } from 'vitest';
import type { MarkdownSpan } from './markdownTypes';
import { tableColumnWidths } from './tableColumns';

const cell = (...lengths: number[]): MarkdownSpan[] =>
    lengths.map((length) => ({ styles: [], text: 'x'.repeat(length), url: null }));

test.each([
    [0, 80],
    [6, 80],
    [7, 83.5],
    [20, 194],
    [39, 355.5],
    [40, 360],
])('a longest cell of %i characters gives a column %d wide', (length, width) => {
    expect(tableColumnWidths([cell(length)], [])).toEqual([width]);
    expect(tableColumnWidths([cell(1)], [[cell(length)]])).toEqual([width]);
});

test('a row may be short or too long; what has no head is not counted', () => {
    expect(tableColumnWidths([cell(1), cell(4, 6)], [[cell(20)], [cell(1), cell(1), cell(30)]])).toEqual([194, 109]);
});

test('inline code gets the room of its wider letters', () => {
    expect(tableColumnWidths([[{ styles: ['code'], text: 'x'.repeat(20), url: null }]], [])).toEqual([216]);
});
