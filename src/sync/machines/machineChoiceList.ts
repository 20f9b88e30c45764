import { deepEqual } from '@/utils/values/deepEqual';
import { keepEntries } from '@/utils/values/keepEntries';
import { memoizeLast } from '@/utils/values/memoizeLast';
import { listMachines } from '../storage/slices/machinesSlice';
import type { StorageState } from '../storage/storageState';
import { collectMachineChoices, type MachineChoice } from './machineChoices';

/** Everything about a computer that lists show or depend on. A sign of life changes none of it. */
function looksOf({ id, name, machineIds, online, jorviMachine, kezMachine }: MachineChoice) {
    const machines = [jorviMachine, kezMachine].map((machine) => [machine?.id, machine?.active, machine?.metadata]);
    return [id, name, machineIds, online, machines];
}

let known: MachineChoice[] = [];

/**
 * All computers, offline ones included, derived once for all views. A computer that looks the same stays the same
 * object, so the times in its machine records may be outdated. Where they matter, read the machine itself from the
 * store.
 */
export const listMachineChoices = memoizeLast((machines: StorageState['machines']): readonly MachineChoice[] => {
    known = keepEntries(
        known,
        collectMachineChoices(listMachines(machines)),
        ({ id }) => id,
        (first, second) => deepEqual(looksOf(first), looksOf(second)),
    );
    return known;
});
