import type { MachineChoice } from '@/sync/machines/machineChoices';
import { isMachineOnline } from '@/sync/sessions/sessionState';
import { t } from '@/text/t';

interface ComputerRow {
    id: string;
    name: string;
    subtitle: string;
    /** Also false without a connection, when nobody knows. */
    online: boolean;
    /** The machine whose page the row opens. */
    machineId: string;
}

/**
 * Online computers come first. Within each group, the most recently active ones do. Without a connection nobody knows
 * which are online, but they keep their places.
 */
export function computerRows(computers: readonly MachineChoice[], isLineDown: boolean): ComputerRow[] {
    return [...computers]
        .sort((one, other) => Number(other.online) - Number(one.online) || other.activeAt - one.activeAt)
        .map(({ id, name, online, jorviMachine, kezMachine }) => {
            const machines = [jorviMachine, kezMachine].filter((machine) => machine !== null);
            const platform = machines[0]?.metadata?.platform?.trim();
            const state = t(isLineDown ? 'status.lineDown' : online ? 'status.online' : 'status.offline');
            return {
                id,
                name,
                subtitle: [platform, state].filter(Boolean).join(' • '),
                online: online && !isLineDown,
                machineId: (machines.find(isMachineOnline) ?? machines[0])?.id ?? id,
            };
        });
}
