import { expect, test } from 'vitest';
import { carryHeights, type RowPlace } from './carryHeights';

const rows = (ids: string) => [...ids].map((id) => ({ id }));

/** The rows "_abc", of which the last was never drawn. */
function placedList(firstVisible: number) {
    const places: RowPlace[] = [
        { y: 0, height: 100, isHeightMeasured: true },
        { y: 100, height: 30, isHeightMeasured: true },
        { y: 130, height: 500, isHeightMeasured: true },
        { y: 630, height: 200 },
    ];
    return { places, getLayout: (index: number) => places[index], getFirstVisibleIndex: () => firstVisible };
}

test.each([
    ['a new row in sight counts as low', '_nabc', 0, '0+100 100+20 120+30 150+500'],
    ['two come between others', '_amnbc', 1, '0+100 100+30 130+20 150+20'],
    ['a new row out of sight changes nothing', '_nabc', 2, '0+100 100+30 130+500 630+200'],
    ['rows that take the place of another change nothing', '_mnbc', 0, '0+100 100+30 130+500 630+200'],
    ['older rows change nothing', '_abcde', 0, '0+100 100+30 130+500 630+200'],
])('%s', (_, now, firstVisible, expected) => {
    const list = placedList(firstVisible);
    carryHeights(list, rows('_abc'), rows(now));
    expect(list.places.map(({ y, height }) => `${y}+${height}`).join(' ')).toBe(expected);
});
