/*
 * Pins the wording of the age texts at their boundaries, with the clock frozen so that an age is
 * simply subtracted from one fixed moment. The expected words are English, so the cases depend on
 * that translation.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { formatLastSeen, formatRelativeTime } from './lastSeen';

describe('last seen', () => {
    // Without an offset the string is read as local noon, so going back by whole days lands on the
    // expected calendar day in the zone of the test run.
    const now = new Date('2026-03-10T12:00:00').getTime();
    beforeEach(() => vi.useFakeTimers({ now }));
    afterEach(() => vi.useRealTimers());
    const [second, hour, day] = [1000, 3_600_000, 86_400_000];

    it.each([
        [-hour, 'just now'],
        [59 * second, 'just now'],
        [60 * second, '1 minute ago'],
        [hour, '1 hour ago'],
        [7 * day - hour, '6 days ago'],
    ])('%i ms ago', (elapsed, text) => expect(formatLastSeen(now - elapsed)).toBe(text));

    it('counts in days for as long as a list wants it to', () =>
        expect([day, 40 * day].map((age) => formatRelativeTime(now - age))).toEqual(['1 day ago', '40 days ago']));

    it('becomes a date after a week, with the year when it is another one', () => {
        const date = (time: number, year?: 'numeric') =>
            new Date(time).toLocaleDateString(undefined, { month: 'short', day: 'numeric', year });
        expect(formatLastSeen(now - 7 * day)).toBe(date(now - 7 * day));
        // 100 days back is 30 November 2025, so the year appears; seven days back is 3 March of
        // the same year.
        expect(formatLastSeen(now - 100 * day)).toBe(date(now - 100 * day, 'numeric'));
        expect(formatLastSeen(now - 100 * day, true)).toBe('Active now');
    });
});
