import { listMachineChoices } from '@/sync/machines/machineChoiceList';
import type { MachineChoice } from '@/sync/machines/machineChoices';
import { useStorage } from '@/sync/storage/hooks/useStorage';

const NONE: readonly MachineChoice[] = [];

/**
 * The account's computers, offline ones included; none until the first load has ended. Nothing draws again for a sign of
 * life.
 */
export function useMachineChoices(): readonly MachineChoice[] {
    return useStorage((state) => (state.isDataReady ? listMachineChoices(state.machines) : NONE));
}
