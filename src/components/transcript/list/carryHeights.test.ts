import { expect, test } from 'vitest';
import { carryHeights, type RowPlace } from './carryHeights';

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

test.each([
    ['a new row counts as low', '_nabc', '0+100 100+20 120+30 150+500', '200'],
    ['two come between others', '_amnbc', '0+100 100+30 130+20 150+20', '500 200'],
    ['rows take the place of another', '_mnbc', '0+100 100+20 120+20 140+500', '200'],
    [
        'so many come that they count as usual',
        '_ABCDEFGHIJKLMabc',
        '0+100 100+500 600+500 1100+500',
        `${'500 '.repeat(10)}30 500 200`,
    ],
    ['a row goes', '_bc', '0+100 100+500 600+200 630+200', ''],
    ['the oldest rows go', '_a', '0+100 100+30 130+500 630+200', ''],
    ['older rows change nothing', '_abcde', '0+100 100+30 130+500 630+200', ''],
])('%s', (_, now, expected, beyond) => {
    const list = placedList();
    const heights = [...carryHeights(list, rows('_abc'), rows(now))];
    expect(list.places.map(({ y, height }) => `${y}+${height}`).join(' ')).toBe(expected);
    expect(heights.map(([, { height }]) => height).join(' ')).toBe(beyond);
});
