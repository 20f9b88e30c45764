/*
 * Pins down how a session's row looks in a list: first its dot, shimmer or time, then fading, then
 * the colours for unread results, and last the text of the time. Valid times are compared with a
 * fixed `now`, so the day of the run does not matter. The formatters are shared between calls,
 * which the time zone test has to allow for.
 */
import { describe, expect, it, vi } from 'vitest';
import { lightTheme } from '@/constants/theme';
import { isRowFaded, presentSession, resolveFlatSessionRowPresentation } from './sessionPresentation';
import { formatSessionListTimestamp } from './sessionTimestamp';

const { accent, status } = lightTheme.colors;

it.each([
    ['waiting', false, false, 'time'],
    ['waiting', true, false, 'ready'],
    ['thinking', true, false, 'shimmer'],
    ['permission_required', true, false, 'blocked'],
    ['input_required', false, false, 'blocked'],
    ['permission_required', true, true, 'time'],
    ['thinking', false, true, 'time'],
    ['disconnected', true, false, 'ready'],
] as const)('%s, unread: %s, faded: %s shows %s', (state, hasUnread, faded, shown) => {
    const { shimmerTitle, topRight } = resolveFlatSessionRowPresentation({ state, hasUnread, faded });
    // Folds the result into one word. The shimmer is looked at first, so these rows would not
    // notice a dot beside it.
    expect(shimmerTitle ? 'shimmer' : topRight.type === 'dot' ? topRight.tone : 'time').toBe(shown);
});

it.each([
    ['permission_required', false],
    ['input_required', false],
    ['waiting', true],
] as const)('while its computer is offline, %s fades: %s; in the archive it does anyway', (state, fades) => {
    const session = { state, machineOffline: true };
    expect([isRowFaded(session, false), isRowFaded(session, true)]).toEqual([fades, true]);
});

it('unread results give way only to an agent that waits for the user', () => {
    const present = (state: 'waiting' | 'permission_required' | 'disconnected') =>
        presentSession(lightTheme, { state, hasUnread: true });
    expect(present('waiting')).toMatchObject({ color: accent, dotColor: accent, isPulsing: false });
    expect(present('permission_required')).toMatchObject({ dotColor: status.working, isPulsing: true });
    // Unread results replace only the colours and the pulse, so a disconnected session keeps its
    // grey title.
    expect(present('disconnected').isConnected).toBe(false);
});

describe('the time of a session in a list', () => {
    // Noon on 5 January, since months count from 0. Three minutes ahead is 12:03, and seven days
    // back is 29 December 2025, which needs its year.
    const now = new Date(2026, 0, 5, 12).getTime();
    const [minute, hour, day] = [60_000, 3_600_000, 86_400_000];

    // Weekdays and clock times look as on the device that runs the test.
    it.each([
        ['in a few minutes, as clocks differ', -3 * minute, /12.03/],
        ['just under a day ago', day - minute, /12.01/],
        ['a day ago', day, /^\D+$/],
        ['just under a week ago', 7 * day - hour, /^\D+$/],
        ['a week ago, last year', 7 * day, /^12\/29\/25$/],
    ])('%s', (_, ago, text) => expect(formatSessionListTimestamp(now - ago, now)).toMatch(text));

    it.each([
        [new Date(2026, 0, 3), new Date(2026, 1, 5), '01/03'],
        [new Date(2005, 11, 20), new Date(2026, 0, 5), '12/20/05'],
    ])('%s seen on %s is %s', (time, seenAt, text) =>
        expect(formatSessionListTimestamp(time.getTime(), seenAt.getTime())).toBe(text),
    );

    it('is that of the place where one returns to the list', () => {
        const evening = Date.UTC(2026, 0, 5, 20);
        const hourSeenIn = (timeZone: string, seenAt: number) => {
            vi.stubEnv('TZ', timeZone);
            return formatSessionListTimestamp(evening, seenAt).match(/\d+/)?.[0];
        };
        // The two `seenAt` differ because formatters are made anew only when `now` changes; with
        // equal ones Tokyo would get the UTC hour. Both stay within a day, so a clock time is
        // shown.
        const hours = [hourSeenIn('UTC', evening + hour), hourSeenIn('Asia/Tokyo', evening + 12 * hour)];
        vi.unstubAllEnvs();
        // 20:00 UTC is 5:00 in Tokyo. The remainder by 12 accepts 20 as well as 8.
        expect(hours.map((shown) => Number(shown) % 12)).toEqual([8, 5]);
    });

    // A `Date` reaches 8.64e15 ms to either side of 1970, so 9e15 is already invalid.
    it.each([9e15, -9e15, Number.NaN])('%d is no time', (time) => expect(formatSessionListTimestamp(time)).toBe(''));
});
