import { memoizeLast } from '@/utils/memoizeLast';
import type { Machine } from '@/wire/storageTypes';
import { mergeById, without } from '../collections';
import type { StateAccess } from '../storageState';

export interface MachinesSlice {
    machines: Record<string, Machine>;

    applyMachines: (machines: readonly Machine[], replaceAll?: boolean) => void;
    /** Sessions of the computer stay. */
    deleteMachine: (machineId: string) => void;
}

/** Newest first. */
export const listMachines = memoizeLast((machines: MachinesSlice['machines']): Machine[] =>
    Object.values(machines).sort((first, second) => second.createdAt - first.createdAt),
);

export function createMachinesSlice({ get, changeHome }: StateAccess): MachinesSlice {
    return {
        machines: {},

        applyMachines: (machines, replaceAll) =>
            changeHome({ machines: mergeById(get().machines, machines, replaceAll) }),
        deleteMachine: (machineId) => {
            if (get().machines[machineId]) changeHome({ machines: without(get().machines, machineId) });
        },
    };
}
