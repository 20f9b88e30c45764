import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { withTimeLimit } from './timeLimit';

beforeEach(() => {
    vi.useFakeTimers();
});
afterEach(() => {
    vi.useRealTimers();
});

const untilCancelled = (signal: AbortSignal) =>
    new Promise<never>((_resolve, reject) => {
        const cancelled = () => reject(new Error('cancelled'));
        if (signal.aborted) cancelled();
        signal.addEventListener('abort', cancelled);
    });

it('cancels what takes too long, and what its caller no longer wants', async () => {
    const late = expect(withTimeLimit(1_000, untilCancelled)).rejects.toThrow('No answer in time');
    const caller = new AbortController();
    const unwanted = expect(withTimeLimit(1_000, untilCancelled, caller.signal)).rejects.toThrow('cancelled');
    caller.abort();
    await unwanted;
    await expect(withTimeLimit(1_000, untilCancelled, caller.signal)).rejects.toThrow('cancelled');
    await vi.advanceTimersByTimeAsync(1_000);
    await late;
    expect(await withTimeLimit(1_000, async () => 'in time')).toBe('in time');
    expect(vi.getTimerCount()).toBe(0);
});
