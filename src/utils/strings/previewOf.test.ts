/*
 * Checks previews around the limit of 140 UTF-16 units, where an emoji that straddles the cut is
 * dropped whole.
 */
import { expect, it } from 'vitest';
import { previewOf } from './previewOf';

it('shows the beginning of a long message, in whole characters', () => {
    expect(previewOf(`  One\n\n two ${'x'.repeat(132)} `)).toBe(`One two ${'x'.repeat(132)}`);
    expect(previewOf('x'.repeat(141))).toBe(`${'x'.repeat(140)}…`);
    expect(previewOf(`${'x'.repeat(139)}🙂 and more`)).toBe(`${'x'.repeat(139)}…`);
});
