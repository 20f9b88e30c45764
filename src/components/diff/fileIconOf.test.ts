/*
 * Checks the fallback to the default icon with its colour per theme, and the removal of styles and
 * classes from the markup.
 */
import { expect, test } from 'vitest';
import { fileIconOf } from './fileIconOf';

test.each(['x.unknownext', 'report.rmd', 'constructor', ''])(
    '%j has the default icon, which shows on both themes',
    (name) => {
        const { svg } = fileIconOf('unknown', false);
        expect([fileIconOf(name, false), fileIconOf(name, true)]).toEqual([
            { svg, color: '#374151' },
            { svg, color: '#fdf6e3' },
        ]);
    },
);

test('no icon keeps a black of its own', () => {
    // Any `#` or `class=` left in the markup fails this.
    expect(fileIconOf('core.clj', true)).toEqual({ svg: expect.not.stringMatching(/#|class=/), color: '#4bae4f' });
});
