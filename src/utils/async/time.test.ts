import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { HttpError } from '../errors/httpError';
import { backoff, retryNow } from './time';

beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(Math, 'random').mockReturnValue(0);
    vi.spyOn(console, 'debug').mockReturnValue();
});
afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
});

/** Fails with the given errors in turn, then succeeds, and notes when it was called. */
function failing(errors: unknown[]) {
    const start = Date.now();
    const calls: number[] = [];
    const operation = async () => {
        calls.push(Date.now() - start);
        if (calls.length <= errors.length) throw errors[calls.length - 1];
        return null;
    };
    return { calls, operation };
}

describe('backoff', () => {
    it.each([
        { failure: new HttpError('gone', 404), attempts: 1 },
        { failure: new HttpError('not yours', 403), attempts: 1 },
        { failure: new HttpError('slow', 408), attempts: 5 },
        { failure: new HttpError('busy', 429), attempts: 5 },
        { failure: new HttpError('broken', 500), attempts: 5 },
        { failure: new TypeError('no network'), attempts: 5 },
        { failure: undefined, attempts: 5 },
    ])('a one-shot call that fails with $failure ends after $attempts', async ({ failure, attempts }) => {
        const { calls, operation } = failing(Array(9).fill(failure));
        const outcome = backoff(operation).then(
            () => 'succeeded',
            (error) => error,
        );
        await vi.runAllTimersAsync();
        expect(await outcome).toBe(failure);
        expect(calls).toHaveLength(attempts);
    });

    it('a persistent call waits longer and longer, up to 30 s, and outlasts every refusal', async () => {
        const { calls, operation } = failing(Array(7).fill(new HttpError('gone', 404)));
        const outcome = backoff(operation, { persistent: true });
        await vi.runAllTimersAsync();
        expect(await outcome).toBeNull();
        expect(calls).toEqual([0, 1_000, 3_000, 7_000, 15_000, 31_000, 61_000, 91_000]);
    });

    it('ends a long wait when the way is open again, and then begins with short waits', async () => {
        const { calls, operation } = failing(Array(6).fill(new Error('offline')));
        const outcome = backoff(operation, { persistent: true });
        await vi.advanceTimersByTimeAsync(16_000);
        retryNow();
        await vi.runAllTimersAsync();
        await outcome;
        expect(calls).toEqual([0, 1_000, 3_000, 7_000, 15_000, 16_000, 17_000]);
        expect(vi.getTimerCount()).toBe(0);
    });

    it('an aborted call ends its wait at once with the last error', async () => {
        const { calls, operation } = failing(Array(6).fill(new Error('offline')));
        const controller = new AbortController();
        const outcome = backoff(operation, { persistent: true, signal: controller.signal });
        const failed = expect(outcome).rejects.toThrow('offline');
        await vi.advanceTimersByTimeAsync(500);
        controller.abort();
        await failed;
        expect(calls).toEqual([0]);
        expect(vi.getTimerCount()).toBe(0);
    });
});
