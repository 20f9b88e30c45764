/*
 * Checks by marked strings where the active word begins and ends, and what a completion leaves
 * behind. `field` turns each string into the text and selection that `findActiveWord` and
 * `applySuggestion` take, and the completion cases write the resulting caret back as "|".
 */
import { expect, it } from 'vitest';
import { applySuggestion, findActiveWord } from './activeWord';

/** One "|" marks the caret, two mark a selection. */
function field(marked: string) {
    const [before = '', within = '', after] = marked.split('|');
    const end = before.length + (after === undefined ? 0 : within.length);
    return [marked.replaceAll('|', ''), { start: before.length, end }] as const;
}

it.each([
    ['hello @src|', '@src', '@src'],
    ['one\n/co|mpact two', '/co', '/compact'],
    ['@docs/a|.txt, b', '@docs/a', '@docs/a.txt'],
    ['/a|.b', '/a', '/a'],
    ['/compact now|', '/compact now', '/compact now'],
    ['(@x|', '@x', '@x'],
    [':sm|', ':sm', ':sm'],
    ['hello @docs/a.txt|', undefined, undefined],
    ['/compact now x|', undefined, undefined],
    ['/cmd |', undefined, undefined],
    ['tabs / or|', undefined, undefined],
    ['me@home|', undefined, undefined],
    ['|@a', undefined, undefined],
    ['@a|b|', undefined, undefined],
])('finds in %j', (marked, activeWord, word) => {
    const match = findActiveWord(...field(marked));
    expect([match?.activeWord, match?.word]).toEqual([activeWord, word]);
});

it.each([
    ['see @sr|', 'see @src/ |'],
    ['@sr| foo', '@src/| foo'],
    ['@docs/a|.txt!', '@src/ |!'],
    ['a |b| c', 'a @src/ | c'],
    [':x|', ':x@src/ |'],
])('completes %j', (marked, completed) => {
    // Since ":" is no prefix here, ":x" is no active word and the replacement goes in at the
    // caret.
    const { text, cursorPosition } = applySuggestion(...field(marked), '@src/', ['@', '/']);
    expect(`${text.slice(0, cursorPosition)}|${text.slice(cursorPosition)}`).toBe(completed);
});
