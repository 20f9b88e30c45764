import type { Machine } from '../../records';
import type { SessionListViewItem } from './sessionListViewData';
import type { SessionRowData } from './sessionRowData';

type ProjectItem = Extract<SessionListViewItem, { type: 'project' }>;

export type NamedMachine = Pick<Machine, 'id' | 'metadata' | 'active'>;

/** The projects of one computer, as lists show them under its name. */
export interface SessionProjectDisplayGroup {
    /** Null for the projects whose sessions name no computer. */
    machineId: string | null;
    machineName: string;
    projects: ProjectItem[];
}

const SHORTCUTS = 9;

/** The computer's name above its projects. For a computer that was removed, the sessions still know the name. */
export function headingOf(
    machineId: string | null,
    metadata: Machine['metadata'] | undefined,
    rows: readonly Pick<SessionRowData, 'machineName'>[],
    placeholder: string,
): string {
    const known = metadata?.displayName || metadata?.host;
    return (
        known ||
        (machineId && rows.find(({ machineName }) => machineName)?.machineName) ||
        machineId ||
        `<${placeholder}>`
    );
}

const rowsOf = ({ project }: ProjectItem) => project.workspaces.flatMap(({ sessions }) => sessions);

/** Groups projects by computer. Both are sorted by name. Projects without a computer come last, under `placeholder`. */
export function buildSessionProjectDisplayGroups(
    items: readonly SessionListViewItem[],
    machines: readonly NamedMachine[],
    placeholder: string,
): SessionProjectDisplayGroup[] {
    const known = new Map(machines.map((machine) => [machine.id, machine.metadata]));
    const groups = new Map<string | null, SessionProjectDisplayGroup>();
    for (const item of items) {
        if (item.type !== 'project') continue;
        const machineId = item.project.machineId || null;
        let group = groups.get(machineId);
        if (!group) {
            const metadata = machineId === null ? null : known.get(machineId);
            group = { machineId, machineName: headingOf(machineId, metadata, rowsOf(item), placeholder), projects: [] };
            groups.set(machineId, group);
        }
        group.projects.push(item);
    }
    for (const { projects } of groups.values()) {
        projects.sort(
            ({ project: first }, { project: second }) =>
                first.name.localeCompare(second.name) || first.id.localeCompare(second.id),
        );
    }
    return [...groups.values()].sort(
        (first, second) =>
            Number(first.machineId === null) - Number(second.machineId === null) ||
            first.machineName.localeCompare(second.machineName),
    );
}

/** The sessions that the keys 1 to 9 open: the first ones of the list by project. */
export function getSessionShortcutIdsInDisplayOrder(
    items: readonly SessionListViewItem[] | null,
    machines: readonly NamedMachine[],
    placeholder: string,
): string[] {
    if (!items) return [];
    const bots = items.flatMap((item) => (item.type === 'bots' ? item.sessions : []));
    const projects = buildSessionProjectDisplayGroups(items, machines, placeholder)
        .flatMap((group) => group.projects)
        .flatMap(({ project }) => project.workspaces.flatMap(({ sessions }) => sessions));
    const archive = items.flatMap((item) => (item.type === 'session' ? [item.session] : []));
    return [...bots, ...projects, ...archive].slice(0, SHORTCUTS).map(({ id }) => id);
}
