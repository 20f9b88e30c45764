import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Machine } from '../../records';
import { hasOtherKey, registerMachineKeys, restartMachine } from '../collections/machineKeys';
import { mergeMachine } from '../collections/machines';
import type { EngineContext } from '../engineContext';
import type { ApiUpdateOf, UpdateStamp } from './apiTypes';

/** Callers of these functions have to hold the lock `machineNews`: computers are changed only under it. */

export async function handleNewMachine(
    engine: EngineContext,
    body: ApiUpdateOf<'new-machine'>,
    { createdAt: pushedAt }: UpdateStamp,
): Promise<void> {
    if (!engine.account) return;
    const { encryption } = engine.account;
    const { machineId: id, seq, createdAt, updatedAt, active, activeAt, metadataVersion, daemonStateVersion } = body;
    if (hasOtherKey(engine, id, body.dataEncryptionKey)) {
        // Either the computer was paired again, or this is a late update about an earlier pairing.
        if (isOvertaken(engine, id, pushedAt)) return;
        restartMachine(engine, id);
    }
    if (!(await registerMachineKeys(engine, id, body.dataEncryptionKey))) {
        console.error(`Failed to decrypt data encryption key for new machine ${id}`);
    }
    const keys = encryption.getMachineEncryption(id)!;
    const metadata = await keys.decryptMetadata(metadataVersion, body.metadata);
    const daemonState = await keys.decryptDaemonState(daemonStateVersion, body.daemonState);
    const machine = { id, seq, createdAt, updatedAt, active, activeAt };
    applyMachine(engine, { ...machine, metadata, metadataVersion, daemonState, daemonStateVersion }, pushedAt);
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
        // A list that is already on its way may be older than this update, so another one is requested.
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
    applyMachine(engine, machine, createdAt);
}

function applyMachine(engine: EngineContext, machine: Machine, pushedAt: number): void {
    const { machines, applyMachines } = engine.storage.getState();
    const held = ownEntry(machines, machine.id);
    const merged = mergeMachine(machine, held, isOvertaken(engine, machine.id, pushedAt) ? undefined : held);
    applyMachines([{ ...merged, createdAt: held?.createdAt ?? machine.createdAt }]);
}

/**
 * Whether a list or another update has already told of a later state. A recovered connection delivers old updates late.
 */
function isOvertaken({ storage, machinesListedAt }: EngineContext, id: string, pushedAt: number): boolean {
    const held = ownEntry(storage.getState().machines, id);
    return held !== undefined && pushedAt < Math.max(held.updatedAt, machinesListedAt.get(id) ?? 0);
}

export function handleDeleteMachine(engine: EngineContext, machineId: string): void {
    log.log(`🗑️ Delete machine update received for ${machineId}`);
    engine.deletedIds.push(machineId);
    // If the computer registers again later, its first sign of life may request the list once more.
    engine.requestedIds.delete(machineId);
    const { machines, deleteMachine } = engine.storage.getState();
    if (!ownEntry(machines, machineId)) {
        log.log(`Machine ${machineId} not in storage, skipping delete`);
        return;
    }
    deleteMachine(machineId);
    engine.account?.encryption.removeMachineEncryption(machineId);
}
