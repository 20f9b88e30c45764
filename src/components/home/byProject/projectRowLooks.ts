import type { ActivityFlags, ProjectWorktree } from '@/sync/storage/sessionList/projectWorktrees';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import type { ProjectHomeEntry } from './projectHomeRows';

// A project's rows show little of its sessions: most that happens in one changes nothing there.

const DRAWN_FIELDS = [
    ...(['id', 'name', 'machineId', 'path', 'projectId', 'gitBranch'] as const),
    ...(['gitChangedFiles', 'gitInsertions', 'gitDeletions', 'gitCountsExact'] as const),
    ...(['machineOffline', 'avatarId', 'projectAvatarUri', 'projectAvatarThumbhash'] as const),
];

function sameFields<Row extends object>(first: Row, second: Row, fields: readonly (keyof Row)[]): boolean {
    return fields.every((field) => first[field] === second[field]);
}

function sameDrawnSession(first: SessionRowData | null, second: SessionRowData | null): boolean {
    return first === second || (first !== null && second !== null && sameFields(first, second, DRAWN_FIELDS));
}

/** Nothing happens there before its computer is back. */
export const isFaded = (place: SessionRowData | null, { blocked }: Pick<ActivityFlags, 'blocked'>) =>
    place?.machineOffline === true && blocked === null;

export function sameEntry(first: ProjectHomeEntry, second: ProjectHomeEntry): boolean {
    return (
        sameFields(first, second, ['id', 'name', 'worktreeCount', 'unread', 'working', 'blocked']) &&
        sameDrawnSession(first.session, second.session) &&
        sameDrawnSession(first.avatarSession, second.avatarSession)
    );
}

export function sameWorktree(first: ProjectWorktree, second: ProjectWorktree): boolean {
    return (
        sameFields(first, second, ['id', 'workspaceName', 'projectName', 'unread', 'working', 'blocked']) &&
        sameDrawnSession(first.session, second.session)
    );
}
