/*
 * Works out the project and workspace names of session rows and puts the live ones in order for
 * the flat list. A session in a project takes both names from its group, while a bot goes through
 * `toFlatSessionRow`, which uses only the session's own fields.
 */
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { lastPathSegment } from '@/utils/paths/lastPathSegment';
import { getRepoPath, getWorktreeName, isWorktreePath } from '@/utils/paths/worktreePath';

export interface FlatSessionRowData {
    session: SessionRowData;
    /** Empty if the session has no folder. */
    projectName: string;
    /**
     * Null for a bot and for a folder that is no worktree; the row then shows no branch icon.
     */
    workspaceName: string | null;
}

export function toFlatSessionRow(session: SessionRowData): FlatSessionRowData {
    if (session.botId !== null) {
        return { session, projectName: `@${session.botUsername ?? ''}`, workspaceName: null };
    }
    // A missing path becomes an empty string. For a worktree the path is first cut back to its
    // repository, so the project is named "app" and not after the worktree.
    const path = session.path?.trim() ?? '';
    return {
        session,
        projectName: session.projectName || lastPathSegment(getRepoPath(path)),
        workspaceName: session.workspaceName || (isWorktreePath(path) ? getWorktreeName(path) : null),
    };
}

/** Everything that is not archived: running sessions first, then by newest activity. */
export function buildFlatSessionRows(items: readonly SessionListViewItem[]): FlatSessionRowData[] {
    const rows = items.flatMap((item): FlatSessionRowData[] => {
        if (item.type === 'bots') return item.sessions.map(toFlatSessionRow);
        // Headings and single sessions, the form in which archived ones arrive, add no rows.
        if (item.type !== 'project') return [];
        const { name, workspaces } = item.project;
        return workspaces.flatMap(({ id, name: workspaceName, sessions }) =>
            sessions.map((session) => ({
                session,
                projectName: name,
                workspaceName: workspaceName || id || null,
            })),
        );
    });
    // `flatMap` made a new array, so sorting in place leaves `items` alone. Activity counts only
    // between two sessions that are both running or both not, and equal times keep their order
    // from the groups.
    return rows.sort(
        ({ session: first }, { session: second }) =>
            Number(second.active) - Number(first.active) || second.lastActivityAt - first.lastActivityAt,
    );
}
