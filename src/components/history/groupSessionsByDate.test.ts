/*
 * Runs sessions around local midnight, out of order and one day ahead, through the grouping, and
 * compares the resulting run of headers and ids.
 */
import { expect, it, vi } from 'vitest';
import { groupSessionsByDate } from './groupSessionsByDate';

it('parts sessions at local midnight, and keeps one from the future under today', () => {
    vi.setSystemTime(new Date(2026, 2, 30, 12));
    const times = [
        [25, 9, 0],
        [29, 23, 59],
        [30, 0, 1],
        [25, 8, 0],
        [31, 9, 0],
    ] as const;
    // The id is the index in times, so the expected list shows how the order changed.
    const sessions = times.map(([day, hour, minute], id) => ({ id, updatedAt: +new Date(2026, 2, day, hour, minute) }));
    const items = groupSessionsByDate(sessions).map((item) => (item.type === 'session' ? item.session.id : item.date));
    expect(items).toEqual(['Today', 4, 2, 'Yesterday', 1, '5 days ago', 0, 3]);
});
