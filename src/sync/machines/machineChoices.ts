import { isHarnessAvailable, NEW_SESSION_AGENT_ORDER, resolveMachineAgent } from '@/constants/harnesses';
import type { Machine } from '../records';
import { isMachineOnline } from '../sessions/sessionState';
import { isKezMachine, isMarkedAsKez } from './kezMachine';

/** A computer as its user knows it, which the relay may know as several machines. */
export interface MachineChoice {
    /** The id of the command-line machine, or of the Kez machine if there is no other. */
    id: string;
    name: string;
    machineIds: string[];
    /** The machine of the command-line daemon, which runs every harness but Kez. */
    jorviMachine: Machine | null;
    kezMachine: Machine | null;
    /** Any of the machines is online. */
    online: boolean;
    /** When the latest of the machines was active, 0 if none of them tells. */
    activeAt: number;
}

export function getMachineName({ metadata }: Machine): string {
    return metadata?.displayName || metadata?.host || 'Unknown machine';
}

function siblingOf({ metadata }: Machine): string | null {
    const id = metadata?.siblingMachineId;
    return typeof id === 'string' && id !== '' ? id : null;
}

/** The machine itself and those linked to it, whichever side carries the link. */
export function pairedMachineIds(machine: Machine | null, machines: readonly Machine[]): string[] {
    if (!machine) return [];
    const sibling = siblingOf(machine);
    const namedBy = machines.filter((other) => siblingOf(other) === machine.id).map(({ id }) => id);
    return [...new Set([machine.id, ...(sibling === null ? [] : [sibling]), ...namedBy])];
}

function collectGroup(first: Machine, machines: readonly Machine[], byId: ReadonlyMap<string, Machine>): Machine[] {
    const group = new Set([first]);
    const unexpanded = [first];
    for (let member = unexpanded.pop(); member; member = unexpanded.pop()) {
        for (const id of pairedMachineIds(member, machines)) {
            const found = byId.get(id);
            if (!found || group.has(found)) continue;
            group.add(found);
            unexpanded.push(found);
        }
    }
    return [...group];
}

/** Online before offline, then the one that was active last. */
function liveliest(machines: readonly Machine[]): Machine | null {
    const isLivelier = (one: Machine, other: Machine) =>
        isMachineOnline(one) === isMachineOnline(other)
            ? (one.activeAt ?? 0) > (other.activeAt ?? 0)
            : isMachineOnline(one);
    return machines.reduce<Machine | null>((best, next) => (!best || isLivelier(next, best) ? next : best), null);
}

function describeGroup(group: Machine[]): MachineChoice {
    const isKez = group.some(({ metadata }) => isMarkedAsKez(metadata)) ? isMarkedAsKez : isKezMachine;
    const others = group.filter(({ metadata }) => !isKez(metadata));
    const kezMachine = liveliest(group.filter(({ metadata }) => isKez(metadata)));
    // Machines with readable metadata come first: without it nobody knows what a machine is.
    const jorviMachine = liveliest(others.filter(({ metadata }) => metadata)) ?? liveliest(others);
    const main = jorviMachine ?? kezMachine ?? group[0]!;
    return {
        id: main.id,
        // A Kez machine's display name is the harness's, not the computer's.
        name: (!jorviMachine?.metadata && kezMachine?.metadata?.host) || getMachineName(main),
        machineIds: group.map(({ id }) => id),
        jorviMachine,
        kezMachine,
        online: group.some(isMachineOnline),
        activeAt: Math.max(...group.map(({ activeAt }) => activeAt ?? 0)),
    };
}

/** Groups machines by computer. Each computer stands where its first machine stood. */
export function collectMachineChoices(machines: readonly Machine[]): MachineChoice[] {
    const byId = new Map(machines.map((machine) => [machine.id, machine]));
    const grouped = new Set<Machine>();
    const choices: MachineChoice[] = [];
    for (const machine of machines) {
        if (grouped.has(machine)) continue;
        const group = collectGroup(machine, machines, byId);
        for (const member of group) grouped.add(member);
        choices.push(describeGroup(group));
    }
    return choices;
}

/** Finds a computer by the id of any of its machines. */
export function findMachineChoice(
    choices: readonly MachineChoice[],
    machineId: string | null | undefined,
): MachineChoice | null {
    return (machineId && choices.find(({ machineIds }) => machineIds.includes(machineId))) || null;
}

/** The computer's name, or null if there is only one computer, which needs no name to be told from others. */
export function nameAmongSeveral(
    choices: readonly MachineChoice[],
    machineId: string | null | undefined,
): string | null {
    return (choices.length > 1 && findMachineChoice(choices, machineId)?.name) || null;
}

// --- Which machine of a computer does what

/** The user's home directory. All machines of a computer share one disk. */
export const homeDirOf = (choice: MachineChoice | null): string | undefined =>
    choice?.jorviMachine?.metadata?.homeDir ?? choice?.kezMachine?.metadata?.homeDir;

const availabilityOf = (choice: MachineChoice) => choice.jorviMachine?.metadata?.cliAvailability;

export function machineChoiceAgentAvailable(choice: MachineChoice | null, key: string): boolean {
    if (!choice || (key !== 'kez' && !choice.jorviMachine)) return false;
    const jorviAgentAvailable = choice.kezMachine !== null;
    return isHarnessAvailable({ availability: availabilityOf(choice), jorviAgentAvailable, key });
}

export function listMachineChoiceAvailableAgents(choice: MachineChoice): string[] {
    return NEW_SESSION_AGENT_ORDER.filter((key) => machineChoiceAgentAvailable(choice, key));
}

export function resolveAgentMachine(choice: MachineChoice | null, key: string): Machine | null {
    return (key === 'kez' ? choice?.kezMachine : choice?.jorviMachine) ?? null;
}

/** The wanted harness, or the one that the computer starts in its place. */
export function resolveChoiceAgent(choice: MachineChoice | null, wanted: string): string {
    if (!choice) return wanted;
    if (!machineChoiceAgentAvailable(choice, wanted)) return listMachineChoiceAvailableAgents(choice)[0] ?? wanted;
    const availability = availabilityOf(choice);
    return wanted === 'kez' || !availability ? wanted : resolveMachineAgent(wanted, availability);
}

/** The online machine that makes a new worktree: for Kez sessions too that is the command-line daemon, if it can. */
export function resolveWorktreeCreationMachine(
    choice: MachineChoice | null,
    key: string,
    supportsWorktrees: boolean,
): Machine | null {
    if (key === 'kez' && choice?.jorviMachine && isMachineOnline(choice.jorviMachine)) return choice.jorviMachine;
    const machine = supportsWorktrees ? resolveAgentMachine(choice, key) : null;
    return machine && isMachineOnline(machine) ? machine : null;
}
