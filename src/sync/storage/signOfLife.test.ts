import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { untilOnline } from './signOfLife';
import { storage } from './storage';
import { sampleSession } from './testing/sampleRecords';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const tell = (active: boolean) =>
    storage.getState().applySessions([sampleSession({ id: 'waking', active, presence: active ? 'online' : 1 })]);

it.each([
    ['at once', 0, true],
    ['in time', 3_900, true],
    ['too late', 4_100, false],
])('a sign of life that comes %s', async (_, after, isThere) => {
    tell(after === 0);
    setTimeout(() => tell(true), after);
    const answer = untilOnline('waking');
    await vi.advanceTimersByTimeAsync(5_000);
    expect(await answer).toBe(isThere);
});
