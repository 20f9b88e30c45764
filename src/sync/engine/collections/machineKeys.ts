import { ownEntry } from '@/utils/values/ownEntry';
import type { Machine } from '../../records';
import type { EngineContext } from '../engineContext';

/** A computer that is paired anew keeps its id and makes another data key: the one before opens nothing any more. */

/** Null stands for no key of its own. Who leaves the key out says nothing of it. */
export function hasOtherKey({ account, machineKeys }: EngineContext, id: string, sealedKey?: string | null): boolean {
    if (sealedKey === undefined || !account?.encryption.getMachineEncryption(id)) return false;
    return machineKeys.get(id) !== sealedKey;
}

/** False if the key does not open. Then nobody can read what the computer says, but it is there all the same. */
export async function registerMachineKeys(
    { account, machineKeys }: EngineContext,
    id: string,
    sealedKey: string | null | undefined,
): Promise<boolean> {
    if (!account || account.encryption.getMachineEncryption(id)) return true;
    const { encryption } = account;
    const dataKey = sealedKey ? await encryption.decryptEncryptionKey(sealedKey) : null;
    await encryption.initializeMachines([[id, dataKey]]);
    machineKeys.set(id, sealedKey ?? null);
    return !sealedKey || dataKey !== null;
}

/** Forgets the keys, and lets whatever the relay says from now on count as news. Gives what is then held. */
export function restartMachine({ account, storage }: EngineContext, id: string): Machine | undefined {
    account?.encryption.removeMachineEncryption(id);
    const { machines, applyMachines } = storage.getState();
    const held = ownEntry(machines, id);
    if (!held) return undefined;
    const machine = { ...held, seq: 0, updatedAt: 0, metadataVersion: 0, daemonStateVersion: 0 };
    applyMachines([machine]);
    return machine;
}
