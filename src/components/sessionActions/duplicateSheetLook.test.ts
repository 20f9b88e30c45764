import { expect, it } from 'vitest';
import { getDuplicateSheetFrame, previewOf } from './duplicateSheetLook';

it.each([
    [400, 800, 368, 680],
    [1024.5, 768, 560, 653],
    [20, 800, 0, 680],
])('in a window of %f by %f', (width, height, sheetWidth, maxHeight) =>
    expect(getDuplicateSheetFrame({ width, height })).toEqual({ width: sheetWidth, maxHeight }),
);

it('shows the beginning of a long message, in whole characters', () => {
    expect(previewOf(`  One\n\n two ${'x'.repeat(132)} `)).toBe(`One two ${'x'.repeat(132)}`);
    expect(previewOf('x'.repeat(141))).toBe(`${'x'.repeat(140)}…`);
    expect(previewOf(`${'x'.repeat(139)}🙂 and more`)).toBe(`${'x'.repeat(139)}…`);
});
