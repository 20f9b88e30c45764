import { ownEntry } from '@/utils/values/ownEntry';
import type { Machine } from '../../records';
import type { EngineContext } from '../engineContext';

/**
 * A computer that is paired again keeps its id but makes a new data key. The old key cannot decrypt anything that the
 * computer writes from then on.
 */

/**
 * Whether `sealedKey` is another key than the one held for the computer. Null means that the computer has no data key
 * of its own; undefined says nothing about the key.
 */
export function hasOtherKey({ account, machineKeys }: EngineContext, id: string, sealedKey?: string | null): boolean {
    if (sealedKey === undefined || !account?.encryption.getMachineEncryption(id)) return false;
    return machineKeys.get(id) !== sealedKey;
}

/** False if the data key cannot be decrypted. The computer is still shown, but nothing that it writes can be read. */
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

/**
 * Forgets the computer's keys and resets its versions, so that whatever the relay sends next counts as newer. Returns
 * the computer as it is held then.
 */
export function restartMachine({ account, storage }: EngineContext, id: string): Machine | undefined {
    account?.encryption.removeMachineEncryption(id);
    const { machines, applyMachines } = storage.getState();
    const held = ownEntry(machines, id);
    if (!held) return undefined;
    const machine = { ...held, seq: 0, updatedAt: 0, metadataVersion: 0, daemonStateVersion: 0 };
    applyMachines([machine]);
    return machine;
}
