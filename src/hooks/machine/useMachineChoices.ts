import { listMachineChoices } from '@/sync/machines/machineChoiceList';
import type { MachineChoice } from '@/sync/machines/machineChoices';
import { useStorage } from '@/sync/storage/hooks/useStorage';

const NONE: readonly MachineChoice[] = [];

/**
 * The account's computers, offline ones included. Empty until the first load has ended. A computer's sign of life alone
 * does not render the view again.
 */
export function useMachineChoices(): readonly MachineChoice[] {
    return useStorage((state) => (state.isDataReady ? listMachineChoices(state.machines) : NONE));
}
