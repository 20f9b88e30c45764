import { expect, it, vi } from 'vitest';
import { createSingleFlight } from './singleFlight';

it('drops calls during a run, and runs again after a failure', async () => {
    const busy: boolean[] = [];
    const run = createSingleFlight((isBusy) => busy.push(isBusy));
    const failure = new Error('offline');
    const action = vi.fn().mockRejectedValueOnce(failure).mockResolvedValue(undefined);
    const onFailure = vi.fn();

    // Both presses of a double tap arrive before the button is drawn disabled.
    await Promise.all([run(action, onFailure), run(action, onFailure)]);
    expect(action).toHaveBeenCalledTimes(1);
    expect(onFailure).toHaveBeenCalledExactlyOnceWith(failure);

    await run(action, onFailure);
    expect(action).toHaveBeenCalledTimes(2);
    expect(busy).toEqual([true, false, true, false]);
});
