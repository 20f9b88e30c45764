import type { MachineChoice } from '@/sync/machines/machineChoices';
import { type SessionState, waitsForUser } from '@/sync/sessions/sessionState';
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';

/** A section of the home: a computer with its sessions, newest activity first. */
export interface MachineSessionGroup {
    /** Null for sessions of a computer that the account does not have. */
    choice: MachineChoice | null;
    key: string;
    name: string;
    /** Null if the account does not have the computer: then nobody can tell. */
    online: boolean | null;
    sessions: SessionRowData[];
}

function sessionsOf(item: SessionListViewItem): SessionRowData[] {
    switch (item.type) {
        case 'session':
            return [item.session];
        case 'bots':
            return item.sessions;
        case 'project':
            return item.project.workspaces.flatMap(({ sessions }) => sessions);
        case 'header':
        case 'projects-header':
            return [];
        default:
            console.warn('[machineSessionGroups] 未知列表项类型，已跳过:', (item as SessionListViewItem).type);
            return [];
    }
}

/** The sessions of a home list, in its order. */
export function collectMachineHomeSessions(items: readonly SessionListViewItem[]): SessionRowData[] {
    return items.flatMap(sessionsOf);
}

/** What the user calls the computer. The name of its host is only used to tell several computers apart. */
export function resolveFriendlyMachineName(
    { jorviMachine, kezMachine }: MachineChoice,
    fallback: string,
    hasOthers: boolean,
): string {
    const { displayName, host } = (jorviMachine ?? kezMachine)?.metadata ?? {};
    return displayName?.trim() || (hasOthers && host?.trim()) || fallback;
}

const newestFirst = (sessions: SessionRowData[]) =>
    sessions.sort((first, second) => second.lastActivityAt - first.lastActivityAt);

const lastActivityOf = ({ sessions }: MachineSessionGroup) => sessions[0]?.lastActivityAt ?? 0;

/** A group for each computer, then one for each name of a computer that the account does not have (any more). */
export function buildMachineSessionGroups(
    choices: readonly MachineChoice[],
    sessions: readonly SessionRowData[],
    fallbackName: string,
): MachineSessionGroup[] {
    const byMachine = new Map<string, SessionRowData[]>();
    for (const session of sessions) {
        const machineId = session.machineId ?? '';
        const bucket = byMachine.get(machineId);
        if (bucket) bucket.push(session);
        else byMachine.set(machineId, [session]);
    }

    const groups = choices.map((choice): MachineSessionGroup => {
        const own = choice.machineIds.flatMap((id) => byMachine.get(id) ?? []);
        for (const id of choice.machineIds) byMachine.delete(id);
        const name = resolveFriendlyMachineName(choice, fallbackName, choices.length > 1);
        return { choice, key: choice.id, name, online: choice.online, sessions: newestFirst(own) };
    });
    // One computer may have several machine ids. For a removed computer nothing joins them any more but its name.
    const removed = new Map<string, MachineSessionGroup>();
    for (const [machineId, own] of byMachine) {
        const name = newestFirst(own)[0]?.machineName?.trim() || fallbackName;
        const known = removed.get(name);
        if (known) known.sessions = newestFirst([...known.sessions, ...own]);
        else removed.set(name, { choice: null, key: `unknown-${machineId}`, name, online: null, sessions: own });
    }
    groups.push(...removed.values());
    return groups.sort(
        (first, second) =>
            Number(first.choice === null) - Number(second.choice === null) ||
            Number(second.online) - Number(first.online) ||
            lastActivityOf(second) - lastActivityOf(first),
    );
}

/** What the list draws: a section's heading, and a row for each session while the section is open. */
export type MachineHomeRow =
    | {
          type: 'machine';
          key: string;
          choice: MachineChoice | null;
          name: string;
          online: boolean | null;
          /** How many sessions the closed section hides. Null for an open one. */
          hidden: number | null;
          /** What one of the hidden sessions waits for. */
          attention: SessionState | null;
      }
    /** The rows of a section form one card: the first and the last carry its corners. */
    | { type: 'session'; session: SessionRowData; first: boolean; last: boolean };

export function machineHomeRowKey(row: MachineHomeRow): string {
    return row.type === 'machine' ? `machine ${row.key}` : `session ${row.session.id}`;
}

export function buildMachineHomeRows(
    groups: readonly MachineSessionGroup[],
    collapsedKeys: ReadonlySet<string>,
): MachineHomeRow[] {
    return groups.flatMap(({ sessions, ...section }): MachineHomeRow[] => {
        const collapsed = collapsedKeys.has(section.key);
        const shown = collapsed ? [] : sessions;
        return [
            {
                type: 'machine',
                ...section,
                hidden: collapsed ? sessions.length : null,
                attention: (collapsed && sessions.find(({ state }) => waitsForUser(state))?.state) || null,
            },
            ...shown.map((session, index) => ({
                type: 'session' as const,
                session,
                first: index === 0,
                last: index === shown.length - 1,
            })),
        ];
    });
}
