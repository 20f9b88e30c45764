import { useStore } from 'zustand';
import { listMachineChoices } from '@/sync/machines/machineChoiceList';
import { findMachineChoice } from '@/sync/machines/machineChoices';
import { useDeepEqual } from '@/sync/storage/hooks/useDeepEqual';
import type { NamedMachine } from '@/sync/storage/sessionList/sessionDisplayGroups';
import { listMachines } from '@/sync/storage/slices/machinesSlice';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';

/** A Kez machine without a name of its own goes by what the person calls its computer. */
function nameMachines({ machines }: StorageState): NamedMachine[] {
    const computers = listMachineChoices(machines);
    return listMachines(machines).map(({ id, metadata, active }) => {
        const computer = findMachineChoice(computers, id)?.jorviMachine;
        const displayName = metadata?.displayName || computer?.metadata?.displayName;
        return { id, metadata: metadata && { ...metadata, displayName }, active };
    });
}

/**
 * The name and the online state of every machine, offline ones included. A sign of life alone does not render the view
 * again.
 */
export function useNamedMachines(): readonly NamedMachine[] {
    return useStore(storage, useDeepEqual(nameMachines));
}
