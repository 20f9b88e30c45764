import { type MachineChoice, nameAmongSeveral } from '@/sync/machines/machineChoices';
import type { SessionProjectGroup, SessionWorkspace } from '@/sync/storage/sessionList/projectGroups';
import { buildSessionProjectDisplayGroups, type NamedMachine } from '@/sync/storage/sessionList/sessionDisplayGroups';
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { buildFlatSessionRows, type FlatSessionRowData, toFlatSessionRow } from './flatSessionRows';

/**
 * One row of the list. The sessions in a card are rows of their own, so that a long card costs no more than its part on
 * the screen.
 */
export type SessionsListItem =
    | {
          type: 'flat-session';
          row: FlatSessionRowData;
          /** Null if the account has only one computer. */
          computerName: string | null;
          last: boolean;
          archived: boolean;
          selected: boolean;
      }
    | { type: 'archive-toggle'; hidden: boolean }
    /** The heading of a day in the archive, or of the bots. */
    | { type: 'header'; key: string; title: string }
    | { type: 'machine-header'; machineId: string | null; machineName: string }
    /** The head of a card, with the newest session of the workspace. */
    | { type: 'workspace'; key: string; projectName: string; workspace: WorkspaceHead }
    | { type: 'compact-session'; session: SessionRowData; first: boolean; last: boolean; selected: boolean }
    | { type: 'card-session'; session: SessionRowData; first: boolean; last: boolean; selected: boolean };

export interface WorkspaceHead {
    id: string;
    name: string | null;
    session: SessionRowData;
}

interface ListState {
    items: readonly SessionListViewItem[];
    computers: readonly MachineChoice[];
    hasArchived: boolean;
    archiveHidden: boolean;
    /** The session that is open beside the list. */
    selectedId: string | null;
}

type Archive = Extract<SessionListViewItem, { type: 'header' | 'session' }>[];

function split(items: readonly SessionListViewItem[]): { archive: Archive; rest: SessionListViewItem[] } {
    const archive: Archive = [];
    const rest: SessionListViewItem[] = [];
    for (const item of items) {
        if (item.type === 'header' || item.type === 'session') archive.push(item);
        else rest.push(item);
    }
    return { archive, rest };
}

/**
 * The archive below its toggle. `toItem` learns whether the session is the first and the last of its day, and whether
 * it is the end of the archive.
 */
function archivePart(
    { hasArchived, archiveHidden }: ListState,
    archive: Archive,
    toItem: (session: SessionRowData, first: boolean, last: boolean, isEnd: boolean) => SessionsListItem,
): SessionsListItem[] {
    const toggle: SessionsListItem[] = hasArchived ? [{ type: 'archive-toggle', hidden: archiveHidden }] : [];
    // Several days may be called "Today": times from a clock that is ahead count as today, too. The number makes their
    // keys differ.
    let days = 0;
    return [
        ...toggle,
        ...archive.map((item, index): SessionsListItem => {
            if (item.type === 'header') return { type: 'header', key: `${item.title} ${days++}`, title: item.title };
            const isAt = (place: number) => archive[place]?.type === 'session';
            return toItem(item.session, !isAt(index - 1), !isAt(index + 1), index === archive.length - 1);
        }),
    ];
}

function flatItem(
    { computers, selectedId }: ListState,
    row: FlatSessionRowData,
    last: boolean,
    archived = false,
): SessionsListItem {
    const { id, machineId } = row.session;
    const computerName = nameAmongSeveral(computers, machineId);
    return { type: 'flat-session', row, computerName, last, archived, selected: id === selectedId };
}

/** One list of everything, with the archive at its end. */
export function buildFlatListItems(state: ListState): SessionsListItem[] {
    const { archive, rest } = split(state.items);
    const rows = buildFlatSessionRows(rest);
    return [
        ...rows.map((row, index) => flatItem(state, row, index === rows.length - 1)),
        ...archivePart(state, archive, (session, _first, _last, isEnd) =>
            flatItem(state, toFlatSessionRow(session), isEnd, true),
        ),
    ];
}

/** Bots, then a card for each workspace under the name of its computer, then the archive. */
export function buildProjectListItems(
    state: ListState & { machines: readonly NamedMachine[]; unknownMachine: string },
): SessionsListItem[] {
    const { selectedId } = state;
    const { archive, rest } = split(state.items);
    const bots = rest.flatMap((item) => (item.type === 'bots' ? item.sessions : []));
    const groups = buildSessionProjectDisplayGroups(rest, state.machines, state.unknownMachine);
    return [
        // This word is the same in every language.
        ...(bots.length > 0 ? [{ type: 'header', key: 'bots', title: 'Bots' } as const] : []),
        ...bots.map((session, index) => flatItem(state, toFlatSessionRow(session), index === bots.length - 1)),
        ...groups.flatMap(({ machineId, machineName, projects }): SessionsListItem[] => [
            { type: 'machine-header', machineId, machineName },
            ...projects.flatMap(({ source, project }) =>
                project.workspaces.flatMap((workspace) => workspaceCard(source, project, workspace, selectedId)),
            ),
        ]),
        ...archivePart(state, archive, (session, first, last) => ({
            type: 'card-session',
            session,
            first,
            last,
            selected: session.id === selectedId,
        })),
    ];
}

function workspaceCard(
    source: string,
    project: SessionProjectGroup<SessionRowData>,
    { id, name, sessions }: SessionWorkspace<SessionRowData>,
    selectedId: string | null,
): SessionsListItem[] {
    const [newest] = sessions;
    if (!newest) return [];
    const key = JSON.stringify([source, project.machineId, project.id, id]);
    return [
        { type: 'workspace', key, projectName: project.name, workspace: { id, name, session: newest } },
        ...sessions.map(
            (session, index): SessionsListItem => ({
                type: 'compact-session',
                session,
                first: index === 0,
                last: index === sessions.length - 1,
                selected: session.id === selectedId,
            }),
        ),
    ];
}

export function sessionsListItemKey(item: SessionsListItem): string {
    switch (item.type) {
        case 'flat-session':
            return `session ${item.row.session.id}`;
        case 'compact-session':
        case 'card-session':
            return `session ${item.session.id}`;
        case 'archive-toggle':
            return 'archive-toggle';
        case 'machine-header':
            return `machine ${item.machineId}`;
        case 'header':
        case 'workspace':
            return `${item.type} ${item.key}`;
    }
}
