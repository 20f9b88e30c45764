import { ownEntry } from '@/utils/values/ownEntry';
import type { Machine, Project } from '../../records';
import { listMachines } from '../slices/machinesSlice';
import { EMPTY, useStorage } from './useStorage';

/**
 * Empty until the sessions are loaded. The newest computer comes first, the offline ones only with `includeOffline`.
 */
export function useAllMachines({ includeOffline = false } = {}): readonly Machine[] {
    return useStorage((state) => {
        if (!state.isDataReady) return EMPTY;
        const machines = listMachines(state.machines);
        return includeOffline ? machines : machines.filter((machine) => machine.active);
    });
}

export function useMachine(machineId: string): Machine | null {
    return useStorage((state) => ownEntry(state.machines, machineId) ?? null);
}

export function useProjects(): Record<string, Project> {
    return useStorage((state) => state.projects);
}
