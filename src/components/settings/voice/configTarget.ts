import type { MachineChoice } from '@/sync/machines/machineChoices';
import type { Machine } from '@/sync/records';
import { isMachineOnline } from '@/sync/sessions/sessionState';
import { isConfigCapable } from './configMessages';

export interface ConfigTarget {
    id: string;
    isCapable: boolean;
}

/**
 * The machine whose configuration is shown: an online one, if possible one that can be configured. The current machine
 * is kept for as long as possible, because the most recently active one changes with every heartbeat.
 */
export function chooseConfigTarget(machines: readonly Machine[], currentId?: string): ConfigTarget | null {
    const online = machines.filter(isMachineOnline);
    const capable = online.filter(({ metadata }) => isConfigCapable(metadata));
    const candidates = capable.length > 0 ? capable : online;
    if (candidates.length === 0) return null;
    const { id } =
        candidates.find((machine) => machine.id === currentId) ??
        candidates.reduce((latest, next) => (next.activeAt > latest.activeAt ? next : latest));
    return { id, isCapable: capable.length > 0 };
}

export interface ConfigurableComputer {
    name: string;
    /** The computer's machine that holds the configuration. */
    machineId: string;
}

/** The computers that can be configured now. */
export function listConfigurable(
    choices: readonly MachineChoice[],
    machines: readonly Machine[],
): ConfigurableComputer[] {
    return choices.flatMap(({ name, machineIds }) => {
        const target = chooseConfigTarget(machines.filter(({ id }) => machineIds.includes(id)));
        return target?.isCapable ? [{ name, machineId: target.id }] : [];
    });
}
