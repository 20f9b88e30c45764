import { log } from '@/log';
import type { Machine } from '@/wire/storageTypes';
import type { ApiUpdateOf, UpdateStamp } from '../apiTypes';
import { mergeMachine } from '../collections/machines';
import { watchDeletions } from '../collections/whileListing';
import type { EngineContext } from '../engineContext';

export async function handleNewMachine(engine: EngineContext, body: ApiUpdateOf<'new-machine'>): Promise<void> {
    if (!engine.account) return;
    const { encryption } = engine.account;
    const { machineId: id, seq, updatedAt, active, activeAt, metadataVersion, daemonStateVersion } = body;
    const isDeleted = watchDeletions(engine);
    const before = engine.storage.getState().machines[id];
    const dataKey = body.dataEncryptionKey ? await encryption.decryptEncryptionKey(body.dataEncryptionKey) : null;
    if (body.dataEncryptionKey && !dataKey) {
        console.error(`Failed to decrypt data encryption key for new machine ${id}`);
    }
    await encryption.initializeMachines([[id, dataKey]]);
    const keys = encryption.getMachineEncryption(id)!;
    const metadata = await keys.decryptMetadata(metadataVersion, body.metadata);
    const daemonState = await keys.decryptDaemonState(daemonStateVersion, body.daemonState);
    if (isDeleted(id)) {
        encryption.removeMachineEncryption(id);
        return;
    }
    const createdAt = before?.createdAt ?? body.createdAt;
    const machine = { id, seq, createdAt, updatedAt, active, activeAt };
    applyMachine(engine, { ...machine, metadata, metadataVersion, daemonState, daemonStateVersion }, before);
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
        return;
    }
    const isDeleted = watchDeletions(engine);
    const before = engine.storage.getState().machines[id];
    const unknown = { id, createdAt, metadata: null, metadataVersion: 0, daemonState: null, daemonStateVersion: 0 };
    const machine: Machine = { ...(before ?? unknown), seq, updatedAt: createdAt, active, activeAt };
    if (body.metadata) {
        machine.metadataVersion = body.metadata.version;
        machine.metadata = await keys.decryptMetadata(body.metadata.version, body.metadata.value);
    }
    if (body.daemonState) {
        machine.daemonStateVersion = body.daemonState.version;
        machine.daemonState = await keys.decryptDaemonState(body.daemonState.version, body.daemonState.value);
    }
    if (!isDeleted(id)) applyMachine(engine, machine, before);
}

/** Opening takes its time, in which later news may have overtaken this. `before` is the computer as it was held then. */
function applyMachine({ storage }: EngineContext, machine: Machine, before: Machine | undefined): void {
    const { machines, applyMachines } = storage.getState();
    applyMachines([mergeMachine(machine, machines[machine.id], before)]);
}

export function handleDeleteMachine(engine: EngineContext, machineId: string): void {
    log.log(`🗑️ Delete machine update received for ${machineId}`);
    engine.deletedIds.push(machineId);
    const { machines, deleteMachine } = engine.storage.getState();
    if (!machines[machineId]) {
        log.log(`Machine ${machineId} not in storage, skipping delete`);
        return;
    }
    deleteMachine(machineId);
    engine.account?.encryption.removeMachineEncryption(machineId);
}
