import { useStore } from 'zustand';
import { useDeepEqual } from '@/sync/storage/hooks/useDeepEqual';
import type { NamedMachine } from '@/sync/storage/sessionList/sessionDisplayGroups';
import { listMachines } from '@/sync/storage/slices/machinesSlice';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';

const nameMachines = ({ machines }: StorageState): NamedMachine[] =>
    listMachines(machines).map(({ id, metadata, active }) => ({ id, metadata, active }));

/** What every computer calls itself, also while it is offline, and whether it is. Nothing draws again for a sign of life. */
export function useNamedMachines(): readonly NamedMachine[] {
    return useStore(storage, useDeepEqual(nameMachines));
}
