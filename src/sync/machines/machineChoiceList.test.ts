/*
 * Checks that the memoized list of computers keeps object identity while nothing visible changes.
 * In each test a first call leaves its list behind in the module, and later results are compared
 * with that.
 */
import { expect, it } from 'vitest';
import { sampleMachine } from '../storage/testing/sampleRecords';
import { listMachineChoices } from './machineChoiceList';

it('a computer is another object only when something about it can be seen', () => {
    const [desk, laptop] = [sampleMachine({ id: 'desk', createdAt: 2000 }), sampleMachine({ id: 'laptop' })];
    const first = listMachineChoices({ desk, laptop });
    // A refresh decrypts the same metadata into new objects.
    const refreshed = { ...laptop, activeAt: 9_999, seq: 7, metadata: { ...laptop.metadata! } };
    // Only `activeAt` and `seq` differ, which are not among the compared looks, and the metadata
    // is equal by value. So even the array is the same one.
    expect(listMachineChoices({ desk, laptop: refreshed })).toBe(first);

    const next = listMachineChoices({ desk, laptop: { ...refreshed, active: false } });
    expect(next[0]).toBe(first[0]);
    expect(next[1]).toMatchObject({ id: 'laptop', online: false });
});

it('a daemon that stops is seen to, though Kez keeps its computer online', () => {
    const daemon = sampleMachine({ id: 'daemon' });
    const metadata = { ...daemon.metadata!, machineKind: 'kez', siblingMachineId: 'daemon' };
    const kez = sampleMachine({ id: 'kez', metadata });
    listMachineChoices({ daemon, kez });
    // Kez keeps `online` true, so the change shows only in the `active` flag of the daemon's own
    // record.
    expect(listMachineChoices({ daemon: { ...daemon, active: false }, kez })).toMatchObject([
        { online: true, jorviMachine: { active: false }, kezMachine: { active: true } },
    ]);
});
