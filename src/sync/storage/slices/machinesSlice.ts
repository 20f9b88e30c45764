import { memoizeLast } from '@/utils/values/memoizeLast';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Machine } from '../../records';
import { withWaking } from '../../sessions/waking';
import { mergeById, without } from '../collections';
import type { StateAccess } from '../storageState';

export interface MachinesSlice {
    machines: Record<string, Machine>;
    /** The relay has listed the computers. Before that, an empty record does not mean that there are none. */
    machinesLoaded: boolean;

    applyMachines: (machines: readonly Machine[], replaceAll?: boolean) => void;
    applyMachinesLoaded: () => void;
    /** Removes the computer, but not its sessions. */
    deleteMachine: (machineId: string) => void;
}

/** Newest first. */
export const listMachines = memoizeLast((machines: MachinesSlice['machines']): Machine[] =>
    Object.values(machines).sort((first, second) => second.createdAt - first.createdAt),
);

export function createMachinesSlice({ get, change, changeHome }: StateAccess): MachinesSlice {
    return {
        machines: {},
        machinesLoaded: false,

        applyMachines: (machines, replaceAll) => {
            const { machines: held } = get();
            const noted = machines.map((machine) => withWaking(machine, ownEntry(held, machine.id)));
            changeHome({ machines: mergeById(held, noted, replaceAll) });
        },
        applyMachinesLoaded: () => change({ machinesLoaded: true }),
        deleteMachine: (machineId) => {
            if (ownEntry(get().machines, machineId)) changeHome({ machines: without(get().machines, machineId) });
        },
    };
}
