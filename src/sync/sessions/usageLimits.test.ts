/*
 * Checks how usage windows become display rows, in order, label, percentage and status, and how a
 * reset time is worded.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { formatUsageLimitResetTime, getUsageLimitRows, type UsageLimitWindow } from './usageLimits';

afterEach(() => vi.useRealTimers());

it('puts the two known windows first, and leaves the snapshot as it is', () => {
    // Unknown windows share one rank, and the stable sort keeps 'plan' ahead of 'a_b_c'. Reading
    // windows[0] afterwards shows that a copy was sorted.
    const windows = [{ id: 'plan', label: '' }, { id: 'seven_day' }, { id: 'five_hour' }, { id: 'a_b_c' }];
    const labels = getUsageLimitRows({ capturedAt: 0, windows }).map(({ label }) => label);
    expect([labels, windows[0]?.id]).toEqual([['five hour', 'seven day', '', 'a b c'], 'plan']);
});

// Status follows the exact share: 99.6 is shown as 100 but only warns. A known stated status wins
// over the number, while 'blocked' is not known, so 95 decides.
it.each<[Partial<UsageLimitWindow>, number | null, string]>([
    [{ utilization: 89.5 }, 90, 'allowed'],
    [{ utilization: 99.6 }, 100, 'allowed_warning'],
    [{ utilization: 150 }, 100, 'rejected'],
    [{ utilization: -5 }, 0, 'allowed'],
    [{ utilization: Number.POSITIVE_INFINITY }, null, 'allowed'],
    [{ utilization: 10, status: 'rejected' }, 10, 'rejected'],
    [{ utilization: 95, status: 'blocked' }, 95, 'allowed_warning'],
])('shows %j as %s, %s', (window, utilization, status) => {
    expect(getUsageLimitRows({ capturedAt: 0, windows: [{ id: 'plan', ...window }] })).toMatchObject([
        { utilization, status },
    ]);
});

// The limit itself belongs to the date: one millisecond under 22 hours still gives a time of day.
it('tells a near reset by the clock and a far one by the day', () => {
    vi.useFakeTimers({ now: 0 });
    const hours22 = 22 * 3_600_000;
    expect(formatUsageLimitResetTime(hours22 - 1)).toMatch(/\d\d\D\d\d/);
    expect(formatUsageLimitResetTime(hours22)).not.toMatch(/\d\d\D\d\d/);
});
