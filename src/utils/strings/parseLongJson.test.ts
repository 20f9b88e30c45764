/*
 * Compares `parseLongJson` with the values that `JSON.stringify` was given, and checks that
 * damaged text is refused.
 */
import { expect, it } from 'vitest';
import { parseLongJson } from './parseLongJson';

/**
 * 200,000 characters, none of which JSON has to escape.
 */
const long = 'AB+/'.repeat(50_000);

it.each<[string, unknown]>([
    ['a long value among short ones', [{ ok: true, empty: '', result: long, hash: 'f' }]],
    ['nothing but the long value', long],
    ['two long values', { before: long, after: `${long}!` }],
    ['a long name', { [long]: 1 }],
    ['escapes in the long value', { out: `${long}\n"${long}` }],
    ['the stand-in as a value', { zero: '\u0000', long }],
    ['a long list between two strings', ['a', ...Array.from({ length: 60_000 }, () => 1), 'b']],
])('reads %s as JSON.parse does', (_, value) => {
    expect(parseLongJson(JSON.stringify(value))).toEqual(value);
});

// In turn, the closing quote, the closing bracket and the colon are lacking. `%#` puts only the
// case's index into the title.
it.each([`["${long}`, `["${long}"`, `{"a" "${long}"}`])('refuses damaged text %#', (text) => {
    expect(() => parseLongJson(text)).toThrow();
});
