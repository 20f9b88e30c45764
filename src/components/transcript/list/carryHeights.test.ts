import { expect, test } from 'vitest';
import { carryHeights, type RowPlace } from './carryHeights';

const GUESSED = 200;
const rows = (ids: string) => [...ids].map((id) => ({ id }));

/** The rows "_abc", of which the last was never drawn. */
function placedList(firstVisible: number) {
    const places: RowPlace[] = [
        { y: 0, height: 100, isHeightMeasured: true },
        { y: 100, height: 30, isHeightMeasured: true },
        { y: 130, height: 500, isHeightMeasured: true },
        { y: 630, height: GUESSED },
    ];
    const getLayout = (index: number) => {
        const place = places[index];
        if (place && !place.isHeightMeasured) place.height = GUESSED;
        return place;
    };
    return { places, getLayout, getFirstVisibleIndex: () => firstVisible };
}

test.each([
    ['a new row in sight counts as low', '_nabc', 0, '0+100 100+20 120+30 150+500'],
    ['a new row out of sight is guessed', '_nabc', 2, '0+100 100+200 300+30 330+500'],
    ['a row goes, and the unmeasured one stays a guess', '_bc', 0, '0+100 100+500 600+200'],
    ['older rows change nothing', '_abcde', 0, '0+100 100+30 130+500 630+200'],
])('%s', (_, now, firstVisible, expected) => {
    const list = placedList(firstVisible);
    carryHeights(list, rows('_abc'), rows(now));
    const places = list.places.slice(0, now.length);
    expect(places.map(({ y, height }) => `${y}+${height}`).join(' ')).toBe(expected);
});
