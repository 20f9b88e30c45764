/*
 * Compares stretches cut out by `linesOf` with the array that the text was built from.
 */
import { expect, it } from 'vitest';
import { linesOf } from './linesOf';

it.each([0, 1, 25, 26, 60])('any stretch of %i lines is cut out, with or without a last line break', (count) => {
    const all = Array.from({ length: count }, (_, at) => (at % 7 === 3 || at === 25 ? '' : `line ${at}`));
    const text = all.map((line) => `${line}\n`).join('');
    // The lookbehind spares the break after an empty last line, which would otherwise vanish.
    for (const lines of [linesOf(text), linesOf(text.replace(/(?<=.)\n$/, ''))]) {
        expect(lines.length).toBe(count);
        for (const from of [0, 3, 25, 50, 75]) expect(lines.slice(from, from + 25)).toEqual(all.slice(from, from + 25));
    }
});
