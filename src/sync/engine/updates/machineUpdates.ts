import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Machine } from '../../records';
import { mergeMachine } from '../collections/machines';
import type { EngineContext } from '../engineContext';
import type { ApiUpdateOf, UpdateStamp } from './apiTypes';

/** Computers change only under the lock `machineNews`, which whoever calls these holds. */

export async function handleNewMachine(engine: EngineContext, body: ApiUpdateOf<'new-machine'>): Promise<void> {
    if (!engine.account) return;
    const { encryption } = engine.account;
    const { machineId: id, seq, createdAt, updatedAt, active, activeAt, metadataVersion, daemonStateVersion } = body;
    const dataKey = body.dataEncryptionKey ? await encryption.decryptEncryptionKey(body.dataEncryptionKey) : null;
    if (body.dataEncryptionKey && !dataKey) {
        console.error(`Failed to decrypt data encryption key for new machine ${id}`);
    }
    await encryption.initializeMachines([[id, dataKey]]);
    const keys = encryption.getMachineEncryption(id)!;
    const metadata = await keys.decryptMetadata(metadataVersion, body.metadata);
    const daemonState = await keys.decryptDaemonState(daemonStateVersion, body.daemonState);
    const machine = { id, seq, createdAt, updatedAt, active, activeAt };
    applyMachine(engine, { ...machine, metadata, metadataVersion, daemonState, daemonStateVersion });
}

export async function handleUpdateMachine(
    engine: EngineContext,
    body: ApiUpdateOf<'update-machine'>,
    { seq, createdAt }: UpdateStamp,
): Promise<void> {
    const { machineId: id, active = true, activeAt = createdAt } = body;
    const keys = engine.account?.encryption.getMachineEncryption(id);
    if (!keys) {
        console.error(`Machine encryption not found for ${id} - cannot decrypt updates`);
        // The list on its way may be older than this.
        engine.loops.machines.invalidate();
        return;
    }
    const unknown = { id, createdAt, metadata: null, metadataVersion: 0, daemonState: null, daemonStateVersion: 0 };
    const held = ownEntry(engine.storage.getState().machines, id) ?? unknown;
    const machine: Machine = { ...held, seq, updatedAt: createdAt, active, activeAt };
    if (body.metadata) {
        machine.metadataVersion = body.metadata.version;
        machine.metadata = await keys.decryptMetadata(body.metadata.version, body.metadata.value);
    }
    if (body.daemonState) {
        machine.daemonStateVersion = body.daemonState.version;
        machine.daemonState = await keys.decryptDaemonState(body.daemonState.version, body.daemonState.value);
    }
    applyMachine(engine, machine);
}

/** A list may have told of later things meanwhile. */
function applyMachine({ storage }: EngineContext, machine: Machine): void {
    const { machines, applyMachines } = storage.getState();
    const held = ownEntry(machines, machine.id);
    applyMachines([{ ...mergeMachine(machine, held, held), createdAt: held?.createdAt ?? machine.createdAt }]);
}

export function handleDeleteMachine(engine: EngineContext, machineId: string): void {
    log.log(`🗑️ Delete machine update received for ${machineId}`);
    engine.deletedIds.push(machineId);
    // It may register anew.
    engine.requestedIds.delete(machineId);
    const { machines, deleteMachine } = engine.storage.getState();
    if (!ownEntry(machines, machineId)) {
        log.log(`Machine ${machineId} not in storage, skipping delete`);
        return;
    }
    deleteMachine(machineId);
    engine.account?.encryption.removeMachineEncryption(machineId);
}
