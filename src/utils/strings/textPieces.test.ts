/*
 * Joins the pieces again to check that nothing is lost, both where cuts fall at line breaks and
 * where no break can be used.
 */
import { expect, test } from 'vitest';
import { textPieces } from './textPieces';

test('a long text parts between its lines, and keeps its pieces when it grows', () => {
    const text = 'a line of output\n\n\n'.repeat(3000);
    const pieces = textPieces(text);
    expect(textPieces(text.slice(0, 20_000))).toHaveLength(1);
    expect(pieces.join('\n')).toBe(text);
    expect(pieces.slice(0, -1).filter((piece) => piece.length > 8000 || piece.endsWith('\n'))).toEqual([]);
    // The last piece is left out because it is the remainder, which grows with the text.
    expect(textPieces(`${text}${text}`).slice(0, pieces.length - 1)).toEqual(pieces.slice(0, -1));
});

test.each([`a${'🙂'.repeat(20_000)}`, '\n'.repeat(30_000)])(
    'a text without a place to part loses nothing: %#',
    (text) => {
        const pieces = textPieces(text);
        expect(pieces.join('')).toBe(text);
        // With the `u` flag this class matches only an unpaired half of a character.
        expect(pieces.filter((piece) => piece.length > 8000 || /\p{Surrogate}/u.test(piece))).toEqual([]);
    },
);
