import type { ActivityFlags, ProjectWorktree } from '@/sync/storage/sessionList/projectWorktrees';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import type { ProjectHomeEntry } from './projectHomeRows';

// Most of what happens in a session changes nothing in its project's rows. They only get the fields that are compared
// here, so that no row can show an outdated value.

const SESSION_FIELDS = [
    ...(['id', 'name', 'machineId', 'path', 'projectId', 'gitBranch'] as const),
    ...(['gitChangedFiles', 'gitInsertions', 'gitDeletions', 'gitCountsExact'] as const),
    ...(['machineOffline', 'avatarId', 'projectAvatarUri', 'projectAvatarThumbhash'] as const),
];
const ENTRY_FIELDS = ['id', 'name', 'worktreeCount', 'unread', 'working', 'blocked'] as const;
const WORKTREE_FIELDS = ['id', 'workspaceName', 'projectName', 'unread', 'working', 'blocked'] as const;

type DrawnSession = Pick<SessionRowData, (typeof SESSION_FIELDS)[number]>;
export type DrawnEntry = Pick<ProjectHomeEntry, (typeof ENTRY_FIELDS)[number]> &
    Record<'session' | 'avatarSession', DrawnSession | null>;
export type DrawnWorktree = Pick<ProjectWorktree, (typeof WORKTREE_FIELDS)[number]> & { session: DrawnSession };

function sameFields<Row extends object>(first: Row, second: Row, fields: readonly (keyof Row)[]): boolean {
    return fields.every((field) => first[field] === second[field]);
}

function sameDrawnSession(first: DrawnSession | null, second: DrawnSession | null): boolean {
    return first === second || (first !== null && second !== null && sameFields(first, second, SESSION_FIELDS));
}

/** Nothing happens there until its computer is back, unless an agent already waits for the user. */
export const isFaded = (place: DrawnSession | null, { blocked }: Pick<ActivityFlags, 'blocked'>) =>
    place?.machineOffline === true && blocked === null;

export function sameEntry(first: DrawnEntry, second: DrawnEntry): boolean {
    return (
        sameFields(first, second, ENTRY_FIELDS) &&
        sameDrawnSession(first.session, second.session) &&
        sameDrawnSession(first.avatarSession, second.avatarSession)
    );
}

export function sameWorktree(first: DrawnWorktree, second: DrawnWorktree): boolean {
    return sameFields(first, second, WORKTREE_FIELDS) && sameDrawnSession(first.session, second.session);
}
