/*
 * Checks `tableColumnWidths` from two sides: single words against drawn widths within a margin,
 * and whole cells against exact results. The rest covers the limit by room and rows of uneven
 * length.
 */
import { expect, test } from 'vitest';
import type { MarkdownSpan } from './markdownTypes';
import { tableColumnWidths } from './tableColumns';

const span = (text: string, ...styles: MarkdownSpan['styles']): MarkdownSpan => ({ styles, text, url: null });

/** The space and the line at the edges of a cell. */
const EDGES = 25;

// Each number is a drawn width in points. The computed room must exceed it, but by less than a
// quarter.
test.each([
    ['Command', 75.6],
    ['package.json', 97.6],
    ['WWWWWWWW', 121.8],
    ['a3f9c21e7b04d5568812', 185.3],
    ['should keep the session when it', 236.2],
    ['Программирование', 153.1],
    ['ВЫПОЛНЕНО', 103],
    ['测试结果测试', 96],
])('"%s" has its whole room in the head, and not much more', (word, drawn) => {
    const [width = 0] = tableColumnWidths([[span(word)]], [], 1);
    expect(width - EDGES).toBeGreaterThan(drawn);
    expect(width - EDGES).toBeLessThan(drawn * 1.25);
});

// For example, "npm test" in code is 8 × 9.6 = 76.8, rounded up to 77, plus 27 makes 104. At
// factor 2 it is 154 + 27 = 181.
test.each([
    ['a short word', [span('id')], 1, 80],
    ['a long sentence', [span('word '.repeat(50))], 1, 360],
    ['a long sentence in large letters', [span('word '.repeat(50))], 2, 360],
    ['inline code', [span('npm test', 'code')], 1, 104],
    ['inline code in large letters', [span('npm test', 'code')], 2, 181],
    ['Chinese', [span('添加超时时间')], 1, 129],
    ['several spans', [span('id '), span('npm', 'code'), span('!'.repeat(4), 'bold')], 1, 96],
])('%s', (_, cell, letters, width) => {
    // A cell must count the same in the head and in a row.
    expect(tableColumnWidths([cell], [], letters)).toEqual([width]);
    expect(tableColumnWidths([[]], [[cell]], letters)).toEqual([width]);
});

test('a column is never wider than what a narrow phone shows at once', () => {
    expect(tableColumnWidths([[span('word '.repeat(50))], [span('id')]], [], 1, 308)).toEqual([308, 80]);
});

// The third cell of the second row has no column, so it adds no width.
test('a row may be short or too long; what has no head is not counted', () => {
    const [short, long] = [[span('id')], [span('添加超时时间')]];
    expect(tableColumnWidths([short, short], [[long], [short, short, long]], 1)).toEqual([129, 80]);
});
