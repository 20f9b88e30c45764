/*
 * Checks the rounding, labels, bar heights and order of the usage figures on small handmade
 * entries. Dates are built from local parts and `now` is passed in where the day matters, so the
 * labels depend neither on the time zone nor on the day of the run.
 */
import { expect, it } from 'vitest';
import { calculateTotals, type UsageEntry } from '@/sync/relay/resources/apiUsage';
import { chartColumns, formatChartTime, formatChartValue, formatTokenTotal, topModels } from './usageFigures';

const entry = (tokens: UsageEntry['tokens'], cost = {}): UsageEntry => ({ timestamp: 0, tokens, cost });

// 999_999 reads 1000.0K, because the unit is picked before the rounding.
it.each([
    [999, '999', '999'],
    [1_234, '1.2K', '1.2K'],
    [999_999, '1000.0K', '1000.0K'],
    [1_500_000, '1.50M', '1.5M'],
])('%i tokens read %s in total and %s over a bar', (tokens, total, label) => {
    expect([formatTokenTotal(tokens), formatChartValue(tokens, 'tokens')]).toEqual([total, label]);
});

it.each([
    [new Date(2026, 2, 5, 0), '12 AM'],
    [new Date(2026, 2, 5, 12), '12 PM'],
    [new Date(2026, 2, 5, 15, 30), '3 PM'],
    [new Date(2025, 2, 5, 15), 'Mar 5'],
    [new Date(Number.NaN), ''],
])('the time %s is labelled "%s"', (time, label) => {
    expect(formatChartTime(time.getTime() / 1000, new Date(2026, 2, 5, 18))).toBe(label);
});

it('the chart draws the newest 30 on the scale of all', () => {
    // Of these 31 entries the oldest, 1800, gets no column but still sets the scale. At a height
    // of 180, 200 gives exactly 20 and hides its figure, while 210 gives 21 and shows it.
    const entries = [1800, ...Array<number>(27).fill(0), 200, 210, 900].map((a) => entry({ a, b: '5', c: null }));
    const columns = chartColumns(entries, 'tokens', 180);
    expect(columns).toHaveLength(30);
    expect(columns.slice(-4).map(({ barHeight, showsValue }) => [Math.round(barHeight), showsValue])).toEqual([
        [2, false],
        [20, false],
        [21, true],
        [90, true],
    ]);
    // The scale never falls below 1, so a lone 0.5 fills half the height.
    expect(chartColumns([entry({}, { a: 0.5 })], 'cost', 180)).toMatchObject([{ barHeight: 90, value: '$0.50' }]);
});

it('totals count only numbers, and equal models keep their order', () => {
    const { tokensByModel, ...sums } = calculateTotals([
        entry({ z: 5, constructor: 1, text: '900', small: 1 }, { z: 0.25, text: '1' }),
        entry({ a: 5, constructor: 6, b: 9, c: 2 }, { a: 0.5 }),
    ]);
    expect(sums).toEqual({ totalTokens: 29, totalCost: 0.75 });
    // `small` comes sixth and is cut off.
    expect(topModels(tokensByModel).join(' ')).toBe('b,9 constructor,7 z,5 a,5 c,2');
});
