/*
 * Checks the outlines of ordinary modules on hand-made codes and the finder squares on an encoded
 * one. With 21 modules and a margin of 2 on each side, a size of 200 gives 200 / 25 = 8 points a
 * module.
 */
import { expect, it } from 'vitest';
import { createQRMatrix, QRMatrix } from './qrMatrix';
import { finderSquares, moduleOutlines } from './qrShapes';

/** A code of 21 modules a side, drawn so that a module is 8 points wide. */
function codeWith(...dark: [x: number, y: number][]): QRMatrix {
    const bits = new Uint8Array(21 * 21);
    for (const [x, y] of dark) bits[y * 21 + x] = 1;
    return new QRMatrix(bits);
}

/**
 * The radius is the smaller of 8 / 3 and 200 × 0.01, so each round corner appears as an arc of
 * radius 2.
 */
const roundCorners = (outline: string) => outline.match(/A2 2/g)?.length ?? 0;

it('rounds the corners that no dark neighbour touches', () => {
    const outlines = moduleOutlines(codeWith([9, 9], [12, 12], [13, 12], [14, 12]), 200).split(/(?<=Z)/);
    expect(outlines.map(roundCorners)).toEqual([4, 2, 0, 2]);
    // Module 13, 12 starts at 15 × 8 - 0.5 = 119.5 and 14 × 8 - 0.5 = 111.5, and its side is 8 + 1
    // = 9.
    expect(outlines[2]).toBe('M119.5 111.5H128.5V120.5H119.5Z');
});

it('draws the finder patterns as figures, whatever the bits there say', () => {
    const code = createQRMatrix('ABC', 'medium');
    expect(code.size).toBe(21);
    expect(code.bits[0]).toBe(1);
    expect(code.getPixel(0, 0)).toBe(false);
    expect(code.getPixel(20, 0)).toBe(false);
    expect(code.getPixel(0, 20)).toBe(false);
    const figures = finderSquares(code, 200);
    expect(figures[0]).toEqual({ x: 16, y: 16, side: 56, radius: 12, isDark: true });
    // The light square of the third pattern, which begins at module row 14: y = (14 + 2 + 1) × 8 =
    // 136.
    expect(figures[7]).toEqual({ x: 24, y: 136, side: 40, radius: 4, isDark: false });
});
