/*
 * Checks that the lock lets one action run at a time, in the order of the calls, and that a
 * failing action still gives the lock back. The second test holds the lock by hand to look at the
 * moment of the handover.
 */
import { expect, it } from 'vitest';
import { AsyncLock } from './lock';

const turns = (count: number) => new Promise((resolve) => setTimeout(resolve, count));

it('runs actions one after the other in call order, also after a failure', async () => {
    const lock = new AsyncLock();
    const steps: string[] = [];
    const action = (name: string) => async () => {
        steps.push(`${name} starts`);
        // Pauses in the middle, so that the steps of another action would slip in between if the
        // lock let it start.
        await turns(2);
        steps.push(`${name} ends`);
        if (name === 'a') throw new Error('a failed');
        return name;
    };
    const results = await Promise.allSettled([
        lock.inLock(action('a')),
        lock.inLock(action('b')),
        lock.inLock(action('c')),
    ]);
    expect(steps).toEqual(['a starts', 'a ends', 'b starts', 'b ends', 'c starts', 'c ends']);
    expect(results.map((result) => result.status)).toEqual(['rejected', 'fulfilled', 'fulfilled']);
});

it('nobody who arrives between a release and the next waiter takes the lock first', async () => {
    const lock = new AsyncLock();
    const order: string[] = [];
    await lock.lock();
    const waiter = lock.inLock(async () => void order.push('waiter'));
    lock.unlock();
    // The permit has already passed to the waiter, whose start is still on a timer. The count of
    // held permits never dropped, so this call has to queue.
    const newcomer = lock.inLock(async () => void order.push('newcomer'));
    await Promise.all([waiter, newcomer]);
    expect(order).toEqual(['waiter', 'newcomer']);
    // The newcomer's own release found nobody waiting and brought the count to 0, so one more
    // release must throw.
    expect(() => lock.unlock()).toThrow('without a lock');
});
