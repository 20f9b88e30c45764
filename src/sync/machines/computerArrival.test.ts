/*
 * Checks which changes in the stored machine list count as an arrival. Each row fills the shared
 * store, begins a watch, applies a second list while the watch is subscribed and compares the
 * answer.
 */
import { beforeEach, expect, it } from 'vitest';
import type { Machine } from '../records';
import { storage } from '../storage/storage';
import { sampleMachine } from '../storage/testing/sampleRecords';
import { watchForComputer } from './computerArrival';

const known = sampleMachine({ id: 'known', daemonStateVersion: 4 });
const asleep = sampleMachine({ id: 'asleep', active: false });

const list = (...machines: Machine[]) => {
    storage.getState().applyMachines(machines, true);
    // The flag comes after the machines: if a still empty list were marked as loaded, it would
    // become the watch's baseline, and the computer in the row "the first list" would look new.
    storage.getState().applyMachinesLoaded();
};
beforeEach(() => storage.setState({ machines: {}, machinesLoaded: false }));

it.each<[string, Machine[] | null, Machine[], boolean]>([
    ['a new computer', [known], [known, sampleMachine({ id: 'new' })], true],
    ['one that was away', [known, asleep], [known, { ...asleep, active: true }], true],
    ['one that has joined once more', [known], [{ ...known, daemonStateVersion: 5 }], true],
    ['a sign of life', [known], [{ ...known, activeAt: known.activeAt + 9 }], false],
    ['a new one that has given no sign of life yet', [known], [known, asleep], true],
    ['one that is away still', [known, asleep], [known, { ...asleep, daemonStateVersion: 5 }], false],
    ['the first list', null, [known], false],
])('after a pairing, %s', async (_, before, after, hasCome) => {
    if (before) list(...before);
    const arrival = watchForComputer()(new Promise((resolve) => setTimeout(resolve)));
    list(...after);
    expect(await arrival).toBe(hasCome);
});
