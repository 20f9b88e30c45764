import type { MachineChoice } from '@/sync/machines/machineChoices';
import { isMachineOnline } from '@/sync/sessions/sessionState';
import { t } from '@/text/t';

interface ComputerRow {
    id: string;
    name: string;
    subtitle: string;
    online: boolean;
    /** The machine whose page the row opens. */
    machineId: string;
}

/** Online computers come first. Within each group, the most recently active ones do. */
export function computerRows(computers: readonly MachineChoice[]): ComputerRow[] {
    return [...computers]
        .sort((one, other) => Number(other.online) - Number(one.online) || other.activeAt - one.activeAt)
        .map(({ id, name, online, jorviMachine, kezMachine }) => {
            const machines = [jorviMachine, kezMachine].filter((machine) => machine !== null);
            const platform = machines[0]?.metadata?.platform?.trim();
            const subtitle = [platform, online ? t('status.online') : t('status.offline')].filter(Boolean).join(' • ');
            return { id, name, subtitle, online, machineId: (machines.find(isMachineOnline) ?? machines[0])?.id ?? id };
        });
}
