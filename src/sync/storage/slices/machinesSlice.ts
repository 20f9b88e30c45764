import { memoizeLast } from '@/utils/values/memoizeLast';
import { ownEntry } from '@/utils/values/ownEntry';
import type { Machine, Session } from '../../records';
import { isAsleep } from '../../sessions/sessionState';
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
            const { machines: held, sessions, expectAgents } = get();
            const back = machines.filter(({ id, active }) => active && ownEntry(held, id)?.active === false);
            // Their agents went offline with them, and come back some seconds after them.
            if (back.length > 0) {
                const isComing = (session: Session) =>
                    back.some(({ id }) => id === session.metadata?.machineId && isAsleep(session, held[id]));
                expectAgents(
                    Object.values(sessions)
                        .filter(isComing)
                        .map(({ id }) => id),
                );
            }
            changeHome({ machines: mergeById(get().machines, machines, replaceAll) });
        },
        applyMachinesLoaded: () => change({ machinesLoaded: true }),
        deleteMachine: (machineId) => {
            if (ownEntry(get().machines, machineId)) changeHome({ machines: without(get().machines, machineId) });
        },
    };
}
