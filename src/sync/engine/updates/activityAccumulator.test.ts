/*
 * Plays signs of life on fake timers with a delay of 2,000 ms. Each flush adds one string to
 * `flushed`, so its entries show what was passed on together and in which order.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { systemClock } from '@/utils/async/time';
import { EngineTimers } from '../engineTimers';
import { ActivityUpdateAccumulator } from './activityAccumulator';

const flushed: string[] = [];
let accumulator: ActivityUpdateAccumulator;

beforeEach(() => {
    vi.useFakeTimers();
    flushed.length = 0;
    accumulator = new ActivityUpdateAccumulator(
        (updates) => flushed.push([...updates.values()].map(({ id, activeAt }) => `${id}@${activeAt}`).join(' ')),
        new EngineTimers(systemClock),
        2_000,
    );
});
afterEach(() => vi.useRealTimers());

const report = (id: string, activeAt: number, thinking = false) =>
    accumulator.addUpdate({ type: 'activity', id, active: true, activeAt, thinking });

it('gathers signs of life, and lets changes take what waits with them', () => {
    report('a', 0);
    report('b', 0);
    expect(flushed).toEqual(['a@0', 'b@0']);

    flushed.length = 0;
    report('a', 1);
    vi.advanceTimersByTime(1_500);
    report('a', 2);
    // Now 1,999 ms have passed since the first waiting report: the second replaced it without
    // restarting the timer.
    vi.advanceTimersByTime(499);
    expect(flushed).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(flushed).toEqual(['a@2']);

    flushed.length = 0;
    report('b', 3);
    // The changed `thinking` flushes at once, takes the waiting b along and stops the timer.
    report('a', 4, true);
    expect(flushed).toEqual(['b@3 a@4']);
    vi.advanceTimersByTime(5_000);
    expect(flushed).toHaveLength(1);
});

it('a sign of life more than a minute after the last one told is a change', () => {
    report('a', 0);
    report('a', 60_000);
    expect(flushed).toEqual(['a@0']);
    // Age counts from the last report passed on, at 0, not from the one waiting at 60,000.
    report('a', 60_001);
    expect(flushed).toEqual(['a@0', 'a@60001']);
});
