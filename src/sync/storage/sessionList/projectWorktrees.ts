import { getRepoPath } from '@/utils/paths/worktreePath';
import { type SessionState, waitsForUser } from '../../sessions/sessionState';
import type { SessionProjectGroup, SessionWorkspace } from './projectGroups';
import type { SessionListViewItem } from './sessionListViewData';
import type { SessionRowData } from './sessionRowData';

/** What a group of sessions is doing, or needs from the user. */
export interface ActivityFlags {
    unread: boolean;
    working: boolean;
    /** What an agent waits for, if one does. */
    blocked: SessionState | null;
}

/** A place to work in a project: its main folder or one of its worktrees, with the sessions there. */
export interface ProjectWorktree extends ActivityFlags {
    id: string;
    projectName: string;
    workspaceId: string;
    /** Null for the main folder. */
    workspaceName: string | null;
    /** The workspace's first session in the list. */
    session: SessionRowData;
    tabs: SessionRowData[];
}

/** Where a new workspace beside a session begins: in its project, or else in a folder. */
export type WorkspaceOrigin =
    { machineId: string; projectId: string; path: null } | { machineId: string; projectId: null; path: string };

export function activityState(sessions: readonly SessionRowData[]): ActivityFlags {
    return {
        unread: sessions.some(({ hasUnread }) => hasUnread),
        working: sessions.some(({ state }) => state === 'thinking'),
        blocked: sessions.find(({ state }) => waitsForUser(state))?.state ?? null,
    };
}

/** Oldest first: a tab keeps its place while its session lives. */
export function tabOrder(sessions: readonly SessionRowData[]): SessionRowData[] {
    return [...sessions].sort(
        (first, second) => first.createdAt - second.createdAt || first.id.localeCompare(second.id),
    );
}

/** Joins both ids by a character that neither can contain. */
export function worktreePlaceId(projectId: string, workspaceId: string): string {
    return `${projectId}\0${workspaceId}`;
}

/** Null for a workspace without sessions. */
export function toWorktree(
    project: SessionProjectGroup<SessionRowData>,
    { id, name, sessions }: SessionWorkspace<SessionRowData>,
): ProjectWorktree | null {
    const [session] = sessions;
    if (!session) return null;
    return {
        id: worktreePlaceId(project.id, id),
        projectName: project.name,
        workspaceId: id,
        workspaceName: id === '' ? null : (name ?? id),
        session,
        tabs: tabOrder(sessions),
        ...activityState(sessions),
    };
}

export function workspaceOrigin({
    machineId,
    projectId,
    path,
}: Pick<SessionRowData, 'machineId' | 'projectId' | 'path'>): WorkspaceOrigin | null {
    if (!machineId) return null;
    if (projectId) return { machineId, projectId, path: null };
    const folder = path?.trim();
    return folder ? { machineId, projectId: null, path: getRepoPath(folder) } : null;
}

export function locateProjectWorkspace(
    items: readonly SessionListViewItem[] | null | undefined,
    sessionId: string,
): { project: SessionProjectGroup<SessionRowData>; workspace: SessionWorkspace<SessionRowData> } | null {
    for (const item of items ?? []) {
        if (item.type !== 'project') continue;
        const workspace = item.project.workspaces.find(({ sessions }) => sessions.some(({ id }) => id === sessionId));
        if (workspace) return { project: item.project, workspace };
    }
    return null;
}

export function findProjectWorktree(
    items: readonly SessionListViewItem[] | null | undefined,
    sessionId: string,
): ProjectWorktree | null {
    const place = locateProjectWorkspace(items, sessionId);
    return place && toWorktree(place.project, place.workspace);
}
