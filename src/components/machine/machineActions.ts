import { collectMachineChoices, findMachineChoice } from '@/sync/machines/machineChoices';
import { machineStopDaemon, machineUpdateMetadata } from '@/sync/ops/machineCalls';
import { machineDelete } from '@/sync/ops/sessionRemoval';
import { listMachines } from '@/sync/storage/slices/machinesSlice';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { JorviError } from '@/utils/errors/jorviError';

/** What the user can have done with a computer. */

const failure = (message: string) => new JorviError(message, false);

/** Gives what the daemon says as it goes. */
export async function stopDaemon(machineId: string): Promise<string> {
    try {
        return (await machineStopDaemon(machineId)).message;
    } catch {
        throw failure('Failed to stop daemon. It may not be running.');
    }
}

/** A blank name brings back the host's. All else that the record holds stays, so it must be readable. */
export async function renameMachine(machineId: string, name: string): Promise<void> {
    const machine = storage.getState().machines[machineId];
    if (!machine?.metadata) throw new Error('Failed to rename machine');
    await machineUpdateMetadata(machineId, { displayName: name.trim() || undefined }, machine.metadataVersion);
}

/**
 * Takes the computer out of the account, with all that it is to the relay. Its sessions stay. The machine whose page is
 * open goes last: after a failure there is still a place to try again.
 */
export async function deleteComputer(machineId: string): Promise<void> {
    const machines = listMachines(storage.getState().machines);
    const ids = findMachineChoice(collectMachineChoices(machines), machineId)?.machineIds ?? [];
    for (const id of ids) if (id !== machineId) await deleteMachine(id);
    await deleteMachine(machineId);
}

async function deleteMachine(machineId: string): Promise<void> {
    const { success, message } = await machineDelete(machineId);
    // When only the answer was lost, or somebody else was quicker, the relay has told of it all the same.
    const isGone = success || !(machineId in storage.getState().machines);
    if (!isGone) throw failure(message || t('machine.deleteFailed'));
    await sync.forgetMachine(machineId);
}
