import { log } from '@/log';
import type { Machine } from '@/wire/storageTypes';
import type { ApiUpdateOf, UpdateStamp } from '../apiTypes';
import { watchDeletions } from '../collections/whileListing';
import type { EngineContext } from '../engineContext';

export async function handleNewMachine(engine: EngineContext, body: ApiUpdateOf<'new-machine'>): Promise<void> {
    if (!engine.account) return;
    const { encryption } = engine.account;
    const { machineId: id, seq, updatedAt, active, activeAt, metadataVersion, daemonStateVersion } = body;
    const isDeleted = watchDeletions(engine);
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
    const { machines, applyMachines } = engine.storage.getState();
    const createdAt = machines[id]?.createdAt ?? body.createdAt;
    const machine = { id, seq, createdAt, updatedAt, active, activeAt };
    applyMachines([{ ...machine, metadata, metadataVersion, daemonState, daemonStateVersion }]);
}

export async function handleUpdateMachine(
    engine: EngineContext,
    body: ApiUpdateOf<'update-machine'>,
    update: UpdateStamp,
): Promise<void> {
    const { machineId: id } = body;
    const keys = engine.account?.encryption.getMachineEncryption(id);
    if (!keys) {
        console.error(`Machine encryption not found for ${id} - cannot decrypt updates`);
        return;
    }
    const isDeleted = watchDeletions(engine);
    const metadata = body.metadata && {
        metadata: await keys.decryptMetadata(body.metadata.version, body.metadata.value),
        metadataVersion: body.metadata.version,
    };
    const daemonState = body.daemonState && {
        daemonState: await keys.decryptDaemonState(body.daemonState.version, body.daemonState.value),
        daemonStateVersion: body.daemonState.version,
    };
    if (isDeleted(id)) return;

    const { machines, applyMachines } = engine.storage.getState();
    const current: Machine = machines[id] ?? {
        id,
        seq: update.seq,
        createdAt: update.createdAt,
        updatedAt: update.createdAt,
        active: true,
        activeAt: update.createdAt,
        metadata: null,
        metadataVersion: 0,
        daemonState: null,
        daemonStateVersion: 0,
    };
    applyMachines([
        {
            ...current,
            // Updates may overtake each other. The version tells which value is the latest.
            ...(metadata && metadata.metadataVersion >= current.metadataVersion && metadata),
            ...(daemonState && daemonState.daemonStateVersion >= current.daemonStateVersion && daemonState),
            ...(update.seq >= current.seq && {
                seq: update.seq,
                updatedAt: update.createdAt,
                active: body.active ?? true,
                activeAt: body.activeAt ?? update.createdAt,
            }),
        },
    ]);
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
