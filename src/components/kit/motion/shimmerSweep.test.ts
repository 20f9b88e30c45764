/*
 * Checks the band's place at given times, once where the minimum width of 44 applies and once
 * where 40 per cent of the label, 80 of 200, is wider.
 */
import { expect, it } from 'vitest';
import { SHIMMER_LOOP, shimmerBandOffset } from './shimmerSweep';

it.each([
    { labelWidth: 50, bandWidth: 44 },
    { labelWidth: 200, bandWidth: 80 },
])('crosses a label of $labelWidth from outside to outside, then waits', ({ labelWidth, bandWidth }) => {
    const offsetAt = (milliseconds: number) => shimmerBandOffset(milliseconds / SHIMMER_LOOP, labelWidth);
    expect(offsetAt(0)).toBe(-bandWidth);
    // Halfway through the crossing the band is centred: (200 - 80) / 2 = 60.
    expect(offsetAt(850)).toBeCloseTo((labelWidth - bandWidth) / 2);
    expect(offsetAt(1700)).toBeCloseTo(labelWidth);
    expect(offsetAt(2350)).toBe(labelWidth);
});
