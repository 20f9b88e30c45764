/*
 * Checks renaming and deletion against the real store, with the relay's side played. Rename tests
 * look at the value and the writes that PlayedMetadata holds; deletion tests replace the socket's
 * request and sync.forgetMachine. The store is shared, so each test sets its own machines before
 * it acts.
 */
import { expect, it, vi } from 'vitest';
import { PlayedMetadata, playAccount } from '@/sync/ops/testing/playedRelay';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { storage } from '@/sync/storage/storage';
import { sampleMachine } from '@/sync/storage/testing/sampleRecords';
import { sync } from '@/sync/sync';
import type { MachineMetadata } from '@/wire/metadata';
import { deleteComputer, renameMachine } from './machineActions';

/**
 * The extra field somethingNew must survive a rename, although nothing in the rename mentions it.
 */
const known: MachineMetadata = { ...sampleMachine().metadata!, displayName: 'Studio', somethingNew: 1 };
const hold = (metadata: MachineMetadata | null) =>
    storage.setState({ machines: { m1: sampleMachine({ metadata, metadataVersion: 1 }) } });

// ' Attic ' is trimmed to 'Attic'; two blanks are trimmed to nothing and become undefined. For
// toEqual an undefined field equals a missing one.
it.each([
    [' Attic ', 'Attic'],
    ['  ', undefined],
])('the name "%s" changes nothing else', async (name, displayName) => {
    const relay = new PlayedMetadata<MachineMetadata>(await playAccount(), known);
    hold(known);
    await renameMachine('m1', name);
    expect(relay.value).toEqual({ ...known, displayName });
});

it('a record that cannot be read is not written over', async () => {
    const relay = new PlayedMetadata<MachineMetadata>(await playAccount(), known);
    hold(null);
    await expect(renameMachine('m1', 'Attic')).rejects.toThrow('Failed to rename machine');
    expect(relay.writes).toEqual([]);
});

it('a computer that somebody else has just removed is removed', async () => {
    vi.spyOn(apiSocket, 'request').mockImplementation(async () => new Response('No such machine', { status: 404 }));
    vi.spyOn(sync, 'forgetMachine').mockResolvedValue();
    hold(known);
    // The store still holds m1 here, so the 404 counts as a failure. Once the store has lost it,
    // the same answer passes.
    await expect(deleteComputer('m1')).rejects.toThrow('No such machine');
    storage.setState({ machines: {} });
    await deleteComputer('m1');
});

it('a computer goes with all its machines, the one that is looked at last', async () => {
    const request = vi.spyOn(apiSocket, 'request').mockImplementation(async () => new Response('{}'));
    vi.spyOn(sync, 'forgetMachine').mockResolvedValue();
    // The sibling id ties kez to m1. The third machine has no such tie and must not be requested.
    const kez = sampleMachine({ id: 'kez', metadata: { ...known, machineKind: 'kez', siblingMachineId: 'm1' } });
    storage.setState({ machines: { m1: sampleMachine(), kez, other: sampleMachine({ id: 'other' }) } });
    request.mockClear();
    await deleteComputer('m1');
    expect(request.mock.calls.map(([path]) => path)).toEqual(['/v1/machines/kez', '/v1/machines/m1']);
});
