/*
 * Runs untilOnline on fake timers against the app's store: the session comes online after a given
 * delay, and the answer must tell whether that was soon enough.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { untilOnline } from './signOfLife';
import { storage } from './storage';
import { sampleSession } from './testing/sampleRecords';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const tell = (active: boolean) =>
    storage.getState().applySessions([sampleSession({ id: 'waking', active, presence: active ? 'online' : 1 })]);

// The delays of 3,900 and 4,100 lie on either side of SIGN_OF_LIFE_MS, which is 4,000.
it.each([
    ['at once', 0, false, true],
    ['in time', 3_900, false, true],
    ['too late', 4_100, false, false],
    ['later, but from an agent that is on its way', 9_000, true, true],
    ['after its agent was given up', 11_000, true, false],
])('a sign of life that comes %s', async (_, after, isExpected, isThere) => {
    tell(after === 0);
    if (isExpected) storage.getState().expectAgents(['waking']);
    setTimeout(() => tell(true), after);
    const answer = untilOnline('waking');
    // Goes past the longest delay, so the wait has ended in each case.
    await vi.advanceTimersByTimeAsync(12_000);
    expect(await answer).toBe(isThere);
});
