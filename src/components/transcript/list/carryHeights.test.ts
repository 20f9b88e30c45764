/*
 * Checks how `carryHeights` rewrites the places of a small list when rows come or go, and how
 * `setTruePlaces` takes back the shift made for a held row. Each letter is a row's id, newest
 * first, and places are written as `y+height`.
 */
import { expect, test } from 'vitest';
import { carryHeights, type RowPlace, setTruePlaces } from './carryHeights';

const rows = (ids: string) => [...ids].map((id) => ({ id }));

/** The rows "_abc", of which the last was never drawn. */
function placedList() {
    const places: RowPlace[] = [
        { y: 0, height: 100, isHeightMeasured: true },
        { y: 100, height: 30, isHeightMeasured: true },
        { y: 130, height: 500, isHeightMeasured: true },
        { y: 630, height: 200 },
    ];
    return { places, getLayout: (index: number) => places[index] };
}

const read = ({ places }: ReturnType<typeof placedList>) => places.map(({ y, height }) => `${y}+${height}`).join(' ');

// In `_nabc` the new `n` counts as 20 high, so `a` moves to 120 and `b` to 150, while `c` has no
// place yet and its 200 is returned. Thirteen new rows exceed the limit of twelve, so each gets
// 100, the median of 30, 100 and 500.
test.each([
    ['a new row counts as low', '_nabc', '0+100 100+20 120+30 150+500', '200'],
    ['two come between others', '_amnbc', '0+100 100+30 130+20 150+20', '500 200'],
    ['rows take the place of another', '_mnbc', '0+100 100+20 120+20 140+500', '200'],
    [
        'so many come that they count as usual',
        '_ABCDEFGHIJKLMabc',
        '0+100 100+100 200+100 300+100',
        `${'100 '.repeat(10)}30 500 200`,
    ],
    ['a row goes', '_bc', '0+100 100+500 600+200 630+200', ''],
    ['the oldest rows go', '_a', '0+100 100+30 130+500 630+200', ''],
    ['older rows change nothing', '_abcde', '0+100 100+30 130+500 630+200', ''],
])('%s', (_, now, expected, beyond) => {
    const list = placedList();
    const heights = [...carryHeights(list, rows('_abc'), rows(now), [])];
    expect(read(list)).toBe(expected);
    expect(heights.map(([, { height }]) => height).join(' ')).toBe(beyond);
});

test.each([
    ['below it', '_nabc', 'b', '-20+100 80+20 100+30 130+500'],
    ['above it', '_abnc', 'b', '0+100 100+30 130+500 630+20'],
    ['in place of the lowest', '_nbc', 'ab', '10+100 110+20 130+500 630+200'],
])('what is read keeps its place until entries %s are drawn', (_, now, held, expected) => {
    const list = placedList();
    carryHeights(list, rows('_abc'), rows(now), rows(held));
    expect(read(list)).toBe(expected);
    const [end] = list.places;
    // Read before the call below moves the row. A plain minus sign would give -0 for an unmoved
    // list, which `toEqual` tells apart from 0.
    const distance = 0 - end!.y;
    expect([setTruePlaces(list), end!.y]).toEqual([distance, 0]);
});
