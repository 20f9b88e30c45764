import { useStorage } from '@/sync/storage/hooks/useStorage';

/** The relay has said that the account has no computer. */
export const useHasNoComputer = (): boolean =>
    useStorage(
        ({ isDataReady, machinesLoaded, machines }) =>
            isDataReady && machinesLoaded && Object.keys(machines).length === 0,
    );
