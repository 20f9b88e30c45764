import { useStorage } from '@/sync/storage/hooks/useStorage';

/** Whether the relay has said that the account has no computer. False until it has said anything. */
export const useHasNoComputer = (): boolean =>
    useStorage(
        ({ isDataReady, machinesLoaded, machines }) =>
            isDataReady && machinesLoaded && Object.keys(machines).length === 0,
    );
