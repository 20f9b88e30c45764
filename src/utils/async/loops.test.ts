/*
 * Drives both loops step by step, with the test deciding when each run of the command succeeds or
 * fails. Fake timers keep the waits between retries under control, and promises are watched
 * through a flag, so that a test can state that somebody is still waiting. The number of recorded
 * runs shows whether requests were merged, retried or dropped.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { InvalidateSync, ValueSync } from './loops';

beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
});

/** A command whose runs the test ends one by one. */
function controlled<T = void>() {
    const runs: { value: T; succeed: () => void; fail: () => void }[] = [];
    const command = (value: T) =>
        new Promise<void>((resolve, reject) => {
            // An entry is added when a run starts, so the length counts every attempt, retries
            // included.
            runs.push({ value, succeed: resolve, fail: () => reject(new Error('failed')) });
        });
    return { runs, command };
}

/** Lets everything that is due happen. */
const settle = () => vi.advanceTimersByTimeAsync(0);

function watch(promise: Promise<void>) {
    const watched = { done: false };
    void promise.then(() => {
        watched.done = true;
    });
    return watched;
}

describe('InvalidateSync', () => {
    it('turns any number of requests during a run into one further run', async () => {
        const { runs, command } = controlled();
        const loop = new InvalidateSync(command);
        for (let request = 0; request < 4; request++) loop.invalidate();
        // The first call starts the run at once; the other three only set the same flag.
        expect(runs).toHaveLength(1);
        runs[0]?.succeed();
        await settle();
        expect(runs).toHaveLength(2);
        // The flag was cleared when the second run began, so a request during that run earns a
        // third.
        loop.invalidate();
        runs[1]?.succeed();
        await settle();
        expect(runs).toHaveLength(3);
        runs[2]?.succeed();
        await settle();
        expect(runs).toHaveLength(3);
    });

    it('releases a waiter only after the run that its call asked for', async () => {
        const { runs, command } = controlled();
        const loop = new InvalidateSync(command);
        // An idle loop returns at once. If it waited for a release, the test would hang here.
        await loop.awaitQueue();
        loop.invalidate();
        // The first run began before this call and may have missed the change, so its end must not
        // release the waiter.
        const waiter = watch(loop.invalidateAndAwait());
        const idle = watch(loop.awaitQueue());
        runs[0]?.succeed();
        await settle();
        expect([waiter.done, idle.done]).toEqual([false, false]);
        runs[1]?.succeed();
        await settle();
        expect([waiter.done, idle.done]).toEqual([true, true]);
    });

    it('requests during the retries of a failing command give one run after the one that succeeds', async () => {
        const { runs, command } = controlled();
        const loop = new InvalidateSync(command);
        loop.invalidate();
        runs[0]?.fail();
        await settle();
        loop.invalidate();
        loop.invalidate();
        expect(runs).toHaveLength(1);
        // Time has to pass before the failed command is tried again. The retry belongs to the same
        // run, so the flag set by the two requests is still there when it succeeds, and leads to
        // the third entry.
        await vi.advanceTimersByTimeAsync(1_000);
        runs[1]?.succeed();
        await settle();
        runs[2]?.succeed();
        await vi.runAllTimersAsync();
        expect(runs).toHaveLength(3);
    });

    it('stays usable when its command is given up', async () => {
        const { runs, command } = controlled();
        // This retry function tries once and passes the failure on, so the loop itself has to
        // catch it and go idle.
        const loop = new InvalidateSync(command, (operation) => operation());
        const waiter = watch(loop.invalidateAndAwait());
        runs[0]?.fail();
        await settle();
        expect(waiter.done).toBe(true);
        const next = watch(loop.invalidateAndAwait());
        runs[1]?.succeed();
        await settle();
        expect(next.done).toBe(true);
    });

    it.each(['running', 'waiting to try again'])(
        'stop while %s releases everybody and ends the loop',
        async (state) => {
            const { runs, command } = controlled();
            const loop = new InvalidateSync(command);
            const waiter = watch(loop.invalidateAndAwait());
            // In the second case the failure leaves the loop waiting for its next try when the
            // stop comes.
            if (state !== 'running') runs[0]?.fail();
            await settle();
            // Leaves a further run requested, which the stop must cancel as well.
            loop.invalidate();
            loop.stop();
            await settle();
            expect(waiter.done).toBe(true);
            // A command that fails only after the stop must not be scheduled again, so no timer
            // may be left.
            if (state === 'running') runs[0]?.fail();
            await settle();
            expect(vi.getTimerCount()).toBe(0);
            // Both calls must return at once on a stopped loop, since nothing would release them
            // later.
            await Promise.all([loop.invalidateAndAwait(), loop.awaitQueue()]);
            expect(runs).toHaveLength(1);
        },
    );
});

describe('ValueSync', () => {
    it('gives the command only the newest of the values that arrived while it was busy', async () => {
        const { runs, command } = controlled<string>();
        const loop = new ValueSync(command);
        const first = watch(loop.setValueAndAwait('first'));
        loop.setValue('a');
        loop.setValue('b');
        loop.setValue('c');
        runs[0]?.succeed();
        await settle();
        // The end of the first run is not enough, because "c" is still to be handled and waiters
        // are released only when the loop is idle.
        expect(first.done).toBe(false);
        runs[1]?.succeed();
        await settle();
        expect(first.done).toBe(true);
        // Values are not compared: the same one set again on an idle loop is handed to the command
        // again.
        loop.setValue('c');
        expect(runs.map((run) => run.value)).toEqual(['first', 'c', 'c']);
    });

    it('leaves a failing value for a newer one without waiting', async () => {
        const { runs, command } = controlled<string>();
        const loop = new ValueSync(command);
        loop.setValue('old');
        runs[0]?.fail();
        await settle();
        // A newer value aborts the retrying of the old one, so the next run starts although no
        // time has passed.
        loop.setValue('new');
        await settle();
        expect(runs.map((run) => run.value)).toEqual(['old', 'new']);
        loop.stop();
        // A value set after the stop is ignored, even though the last run has not ended.
        loop.setValue('late');
        expect(runs).toHaveLength(2);
    });
});
