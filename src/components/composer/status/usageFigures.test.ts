/*
 * Checks the usage figures around the values where they change: the rounding of token counts, the
 * limits for showing and colouring the context's share, and plan windows with no current figure.
 */
import { expect, it } from 'vitest';
import { lightTheme } from '@/constants/theme';
import { formatTokenCount, getContextStatus, getPlanUsage } from './usageFigures';

it('shortens counts of tokens', () => {
    // Neighbours lie on either side of a step: 1_499 gives `1k` and 1_500 gives `2k`. From 999_500
    // on, rounding would give `1000k`, so millions start there.
    const counts = [-5, 950, 1_499, 1_500, 999_499, 999_500, 1_050_000, 9_950_000, 15_500_000];
    expect(counts.map(formatTokenCount)).toEqual(['0', '950', '1k', '2k', '999k', '1M', '1.1M', '10M', '16M']);
});

// 189_000 of 200_000 is 94.5 percent. It is shown as 95 but keeps the `warning` colour, because
// the colour is chosen before rounding.
it.each([
    [179_999, false, 200_000, null],
    [100_000, true, 200_000, [50, 'textSecondary']],
    [180_000, false, 200_000, [90, 'warning']],
    [189_000, false, 200_000, [95, 'warning']],
    [190_000, false, 200_000, [95, 'warningCritical']],
    [900_000, false, 200_000, [100, 'warningCritical']],
    [100_000, true, 0, null],
    [100_000, true, undefined, null],
    [Number.NaN, true, 200_000, null],
] as const)('%d tokens, always shown: %s, of %s', (size, always, window, shown) => {
    const status = getContextStatus(size, always, lightTheme, window);
    // The `&&` lets null through on both sides, so a hidden figure is compared as null.
    expect(status && [status.percent, status.color]).toEqual(shown && [shown[0], lightTheme.colors[shown[1]]]);
});

it('tells what is used of the plan, or what is left', () => {
    const windows = [
        { id: 'seven_day', utilization: 63 },
        { id: 'five_hour', utilization: 42, resetsAt: Date.now() + 60_000 },
    ];
    // The windows go in with the week first, yet the session's line must come out first.
    const left = getPlanUsage({ capturedAt: 0, windows }, true);
    expect([left.weekPercent, ...left.lines.map(({ label }) => label)]).toEqual([
        37,
        expect.stringMatching(/^Session · 58%\nResets \d\d/),
        'Week · 37%',
    ]);
    const reset = { id: 'seven_day', utilization: 100, resetsAt: Date.now() - 1 };
    for (const window of [{ id: 'seven_day' }, reset]) {
        expect(getPlanUsage({ capturedAt: 0, windows: [window] }, false)).toEqual({ weekPercent: null, lines: [] });
    }
});
