import type { GitStatus } from '@/sync/records';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';

/** How much a working copy differs from what is committed, in lines. */
export interface GitLineChangeCounts {
    insertions: number;
    deletions: number;
    /** The counts are estimates. */
    approximate: boolean;
}

/** The changes as a Kez session reports them. */
export interface KezGitLines {
    changedFiles: number;
    countsExact: boolean;
    insertions: number;
    deletions: number;
}

/** A count in at most five characters. Thousands keep one decimal while they are few. */
export function compactCount(value: number): string {
    const count = Number.isFinite(value) ? Math.max(0, Math.round(value)) : 0;
    if (count < 1000) return String(count);
    return `${count < 5000 ? Math.round(count / 100) / 10 : Math.round(count / 1000)}k`;
}

/** Null where no line has changed, however many files have. */
export function visibleKezGitLineChanges({
    insertions,
    deletions,
    countsExact,
}: KezGitLines): GitLineChangeCounts | null {
    return insertions !== 0 || deletions !== 0 ? { insertions, deletions, approximate: !countsExact } : null;
}

export type LinesOfRow = Pick<SessionRowData, 'gitChangedFiles' | 'gitCountsExact' | 'gitInsertions' | 'gitDeletions'>;

function reportedChanges(session: LinesOfRow): GitLineChangeCounts | null {
    return visibleKezGitLineChanges({
        changedFiles: session.gitChangedFiles ?? 0,
        countsExact: session.gitCountsExact,
        insertions: session.gitInsertions ?? 0,
        deletions: session.gitDeletions ?? 0,
    });
}

export const countedChanges = (insertions = 0, deletions = 0): GitLineChangeCounts | null =>
    insertions > 0 || deletions > 0 ? { insertions, deletions, approximate: false } : null;

/**
 * For a session's row: what the session reports, even if that is nothing, comes before the git status of its folder.
 */
export function rowLineChanges(session: LinesOfRow, git: GitStatus | null): GitLineChangeCounts | null {
    if (session.gitChangedFiles !== null) return reportedChanges(session);
    return countedChanges(git?.linesAdded, git?.linesRemoved);
}

/** For a workspace: changes that are not staged yet come before what its session reports. */
export function workspaceLineChanges(session: LinesOfRow, git: GitStatus | null): GitLineChangeCounts | null {
    return countedChanges(git?.unstagedLinesAdded, git?.unstagedLinesRemoved) ?? reportedChanges(session);
}
