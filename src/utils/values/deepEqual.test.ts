/*
 * Compares each pair in both orders, so that a key or type found on one side only is noticed
 * whichever side comes first.
 */
import { expect, it } from 'vitest';
import { deepEqual } from './deepEqual';

// Undefined values need a check for the key itself: reading a missing key gives undefined as well.
it.each<[unknown, unknown, boolean]>([
    [{ a: [1, { b: null }] }, { a: [1, { b: null }] }, true],
    [{ a: 1, b: 2 }, { b: 2, a: 1 }, true],
    [{ a: undefined }, { b: undefined }, false],
    [{ a: undefined }, {}, false],
    [{ toString: undefined }, { valueOf: undefined }, false],
    [[1, 2], [1], false],
    [[], {}, false],
    [{}, null, false],
    [Number.NaN, Number.NaN, true],
    [new Date(1), new Date(1), false],
    [new Map([[1, 1]]), new Map(), false],
])('%j and %j', (first, second, equal) => {
    expect(deepEqual(first, second)).toBe(equal);
    expect(deepEqual(second, first)).toBe(equal);
});
