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

/** Returns the daemon's last message. */
export async function stopDaemon(machineId: string): Promise<string> {
    try {
        return (await machineStopDaemon(machineId)).message;
    } catch {
        throw failure('Failed to stop daemon. It may not be running.');
    }
}

/** A blank name restores the host's name. The other fields of the record are kept, so the record must be readable. */
export async function renameMachine(machineId: string, name: string): Promise<void> {
    const machine = storage.getState().machines[machineId];
    if (!machine?.metadata) throw new Error('Failed to rename machine');
    await machineUpdateMetadata(machineId, { displayName: name.trim() || undefined }, machine.metadataVersion);
}

/**
 * Removes the computer from the account. Its sessions stay. The relay may know the computer as several machines: the
 * one whose page is open goes last, so that the person can try again there after a failure.
 */
export async function deleteComputer(machineId: string): Promise<void> {
    const machines = listMachines(storage.getState().machines);
    const ids = findMachineChoice(collectMachineChoices(machines), machineId)?.machineIds ?? [];
    for (const id of ids) if (id !== machineId) await deleteMachine(id);
    await deleteMachine(machineId);
}

async function deleteMachine(machineId: string): Promise<void> {
    const { success, message } = await machineDelete(machineId);
    // If only the answer was lost, or another device was quicker, the relay has already said that the machine is gone.
    const isGone = success || !(machineId in storage.getState().machines);
    if (!isGone) throw failure(message || t('machine.deleteFailed'));
    await sync.forgetMachine(machineId);
}
