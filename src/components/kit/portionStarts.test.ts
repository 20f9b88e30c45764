/*
 * Checks where portions begin for light rows, heavy rows and no rows.
 */
import { expect, it } from 'vitest';
import { portionStarts } from './portionStarts';

// In the second case row 0 uses up a portion alone. Rows 1 to 19 leave 31 of the next 50, row 20
// overdraws that with 49, and so row 21 begins another.
it.each([
    ['short rows alone', 120, {}, [0, 50, 100]],
    ['a long table, after which the next portion begins', 60, { 0: 300, 20: 49 }, [0, 1, 21]],
    ['none', 0, {}, []],
])('cuts %s', (_, count, weights: Record<number, number>, starts) => {
    expect(portionStarts(count, (index) => weights[index] ?? 1)).toEqual(starts);
});
