import { lastPathSegment } from '@/utils/paths/lastPathSegment';
import { folderKey, usualSpelling } from '@/utils/paths/windowsPath';
import { getRepoPath, getWorktreeName, isWorktreePath } from '@/utils/paths/worktreePath';
import type { Session } from '../../records';

export interface SessionWorkspace<Row> {
    /** Empty for the main workspace, which holds all sessions that belong to no other. */
    id: string;
    name: string | null;
    sessions: Row[];
}

export interface SessionProjectGroup<Row> {
    id: string;
    name: string;
    machineId: string | null;
    /** The main workspace first, the others as they first appeared. */
    workspaces: SessionWorkspace<Row>[];
    sessionCount: number;
    activeCount: number;
}

/** The group and the workspace that a session belongs to. */
interface Place {
    groupId: string;
    /** Called only for the first session of a group. */
    groupName: () => string;
    workspaceId: string;
    workspaceName: string | null;
}

function buildGroups<Row>(
    sessions: readonly Session[],
    placeOf: (session: Session) => Place,
    toRow: (session: Session) => Row,
    isActive: (session: Session) => boolean,
): SessionProjectGroup<Row>[] {
    const found = new Map<
        string,
        { group: SessionProjectGroup<Row>; workspaces: Map<string, SessionWorkspace<Row>> }
    >();
    for (const session of sessions) {
        const place = placeOf(session);
        let entry = found.get(place.groupId);
        if (!entry) {
            const machineId = session.metadata?.machineId ?? null;
            const counts = { sessionCount: 0, activeCount: 0 };
            entry = {
                group: { id: place.groupId, name: place.groupName(), machineId, workspaces: [], ...counts },
                workspaces: new Map(),
            };
            found.set(place.groupId, entry);
        }
        const { group, workspaces } = entry;
        let workspace = workspaces.get(place.workspaceId);
        if (!workspace) {
            workspace = { id: place.workspaceId, name: place.workspaceName, sessions: [] };
            workspaces.set(workspace.id, workspace);
            if (workspace.id === '') group.workspaces.unshift(workspace);
            else group.workspaces.push(workspace);
        }
        workspace.sessions.push(toRow(session));
        group.sessionCount += 1;
        if (isActive(session)) group.activeCount += 1;
    }
    return [...found.values()].map(({ group }) => group);
}

export function isProjectSession(session: Session): boolean {
    return !!session.metadata?.project?.id;
}

/** Groups sessions by the project that their metadata names: call it with such sessions only. */
export function buildProjectGroups<Row>(
    sessions: readonly Session[],
    toRow: (session: Session) => Row,
    isActive: (session: Session) => boolean,
): SessionProjectGroup<Row>[] {
    const placeOf = ({ metadata }: Session): Place => ({
        groupId: metadata?.project?.id ?? '',
        groupName: () => metadata?.project?.name ?? metadata?.project?.id ?? '',
        workspaceId: metadata?.workspace?.id ?? '',
        workspaceName: metadata?.workspace?.name ?? null,
    });
    return buildGroups(sessions, placeOf, toRow, isActive);
}

function directoryName(directory: string, home: string | undefined): string {
    const path = directory.replace(/[/\\]+$/, '');
    if (path === '' || path === '~' || folderKey(path) === folderKey(home?.replace(/[/\\]+$/, '') ?? '')) return 'Home';
    return lastPathSegment(path);
}

/**
 * Groups sessions by computer and repository; a worktree is a workspace of its repository. `source` keeps apart the
 * groups that different harnesses have in the same directory.
 */
export function buildPathProjectGroups<Row>(
    sessions: readonly Session[],
    toRow: (session: Session) => Row,
    isActive: (session: Session) => boolean,
    source: string,
): SessionProjectGroup<Row>[] {
    const spellings = new Map<string, string>();
    const folderOf = ({ metadata }: Session, path: string) => `${metadata?.machineId}:${folderKey(path)}`;
    const pathOf = ({ metadata }: Session) => metadata?.path.trim() ?? '';
    // Where only capital letters differ, one spelling stands for all, whichever session was active last.
    for (const session of sessions) {
        for (const path of new Set([pathOf(session), getRepoPath(pathOf(session))])) {
            const [folder, spelling] = [folderOf(session, path), usualSpelling(path)];
            if (spelling > (spellings.get(folder) ?? '')) spellings.set(folder, spelling);
        }
    }
    const placeOf = (session: Session): Place => {
        const { metadata } = session;
        const path = pathOf(session);
        const isWorktree = isWorktreePath(path);
        const repository = getRepoPath(path);
        const spell = (folder: string) => spellings.get(folderOf(session, folder)) ?? folder;
        return {
            groupId: `${source}:${JSON.stringify([metadata?.machineId ?? null, spell(repository)])}`,
            groupName: () => directoryName(repository, metadata?.homeDir),
            workspaceId: isWorktree ? spell(path) : '',
            workspaceName: isWorktree ? getWorktreeName(path) : null,
        };
    };
    return buildGroups(sessions, placeOf, toRow, isActive);
}

/** The group with only the rows that pass, or null when none does. */
export function filterProjectGroupSessions<Row extends { active: boolean }>(
    group: SessionProjectGroup<Row>,
    passes: (row: Row) => boolean,
): SessionProjectGroup<Row> | null {
    const workspaces = group.workspaces
        .map((workspace) => ({ ...workspace, sessions: workspace.sessions.filter(passes) }))
        .filter((workspace) => workspace.sessions.length > 0);
    if (workspaces.length === 0) return null;
    const rows = workspaces.flatMap((workspace) => workspace.sessions);
    return {
        ...group,
        workspaces,
        sessionCount: rows.length,
        activeCount: rows.filter((row) => row.active).length,
    };
}
