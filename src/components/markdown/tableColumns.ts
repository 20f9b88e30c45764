import { columnsOf } from '@/utils/strings/columnsOf';
import type { MarkdownSpan } from './markdownTypes';

/** The fixed width of a letter in inline code. */
const CODE_LETTER = 9.6;
/** Widths of the letters in the semi-bold typeface of the head, each as wide as the widest of its group. */
const NARROW = new Set(" !',.:;ijl|");
const SLIM = new Set('"()-/I[\\]frt{}');
const BROAD = new Set('%@MWmw');

function letterWidth(letter: string): number {
    if (NARROW.has(letter)) return 5;
    if (SLIM.has(letter)) return 7;
    if (BROAD.has(letter)) return 15;
    if (letter >= 'a' && letter <= '~') return 9.6;
    if (columnsOf(letter) > 1) return 17;
    if (letter !== letter.toLowerCase()) return 11.5;
    if (letter < '~') return 9.6;
    // Vowels and tones that stand above or below another letter.
    return /\p{Mn}/u.test(letter) ? 0 : 10.5;
}

/** What a cell needs besides its text: the space and the line at its edges, and two points for letters that lean out. */
const EDGES = 27;
const NARROWEST = 80;
/** Wider cells break their text, so that most phones show whole lines. */
const WIDEST = 360;

/** Each row is measured once: while a table grows, its upper rows stay the same objects. */
const measured = new WeakMap<MarkdownSpan[][], number[]>();

function textWidth(cell: MarkdownSpan[]): number {
    let width = 0;
    for (const { text, styles } of cell) {
        if (styles.includes('code')) width += columnsOf(text) * CODE_LETTER;
        else {
            for (const letter of text) {
                width += letterWidth(letter);
                // Beyond the limit at any size of letters, so that it never takes long.
                if (width > 2 * WIDEST) return width;
            }
        }
    }
    return width;
}

function textWidths(row: MarkdownSpan[][]): number[] {
    const known = measured.get(row);
    if (known) return known;
    const widths = row.map(textWidth);
    measured.set(row, widths);
    return widths;
}

/**
 * As wide as the longest cell of the column needs, within limits. The head says how many columns there are. `letters` is
 * how large the system draws them, as a factor of their usual size. `room` is what a narrow phone shows at once.
 */
export function tableColumnWidths(
    headers: MarkdownSpan[][],
    rows: MarkdownSpan[][][],
    letters: number,
    room = WIDEST,
): number[] {
    const limit = Math.min(WIDEST, room);
    const widest = headers.map(() => 0);
    for (const row of [headers, ...rows]) {
        textWidths(row).forEach((width, column) => {
            if (width > (widest[column] ?? width)) widest[column] = width;
        });
    }
    return widest.map((width) => Math.min(limit, Math.max(NARROWEST, Math.ceil(width * letters) + EDGES)));
}
