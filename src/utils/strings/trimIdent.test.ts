/*
 * Covers shared indentation, blank lines at the edges and within, and texts in which no line is
 * filled.
 */
import { expect, it } from 'vitest';
import { trimIdent } from './trimIdent';

it.each([
    ['\n  \n    a\n        b\n\n    c\n  \n', 'a\n    b\n\nc'],
    ['a\n  b', 'a\n  b'],
    ['\t a\n\t', 'a'],
    ['\n  \n', ''],
    ['', ''],
])('%j becomes %j', (text, trimmed) => {
    expect(trimIdent(text)).toBe(trimmed);
});
