/*
 * Checks the sheet's frame for an ordinary window, a fractional one and one narrower than its
 * margins.
 */
import { expect, it } from 'vitest';
import { getDuplicateSheetFrame } from './duplicateSheetLook';

// For 20 by 800, 20 - 32 is negative, so the width stops at 0.
it.each([
    [400, 800, 368, 680],
    [1024.5, 768, 560, 653],
    [20, 800, 0, 680],
])('in a window of %f by %f', (width, height, sheetWidth, maxHeight) =>
    expect(getDuplicateSheetFrame({ width, height })).toEqual({ width: sheetWidth, maxHeight }),
);
