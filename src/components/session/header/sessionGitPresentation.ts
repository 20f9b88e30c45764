import { getKezGitSummary } from '@/sync/agents/kezStatus';
import type { GitStatus, GitStatusFiles } from '@/sync/records';
import { resolveStatusBarGitBranch } from '@/sync/sessions/statusBarGitBranch';
import type { Metadata } from '@/wire/metadata';
import { countedChanges, type GitLineChangeCounts, visibleKezGitLineChanges } from '../lineChanges';

export interface SessionGitPresentation {
    /** The workspace's name, else the branch. */
    subtitle: string | undefined;
    /** Null where no list of files is known. */
    changedFileCount: number | null;
    changes: GitLineChangeCounts | null;
}

/**
 * The changes come from what a Kez session reports, else from the git status of the folder, else from the list of
 * files.
 */
export function resolveSessionGitPresentation(
    metadata: Metadata | null | undefined,
    gitStatus: GitStatus | null,
    gitStatusFiles: GitStatusFiles | null = null,
): SessionGitPresentation {
    const reportedBranch = typeof metadata?.gitBranch === 'string' ? metadata.gitBranch : null;
    const branch = resolveStatusBarGitBranch(gitStatus?.branch ?? gitStatusFiles?.branch, reportedBranch);
    const subtitle = metadata?.workspace?.name?.trim() || (branch ?? undefined);

    const summary = getKezGitSummary(metadata);
    if (summary) {
        return { subtitle, changedFileCount: summary.changedFiles, changes: visibleKezGitLineChanges(summary) };
    }
    const files = gitStatusFiles ? gitStatusFiles.stagedFiles.concat(gitStatusFiles.unstagedFiles) : null;
    const counted = gitStatus && gitStatus.lastUpdatedAt > 0 ? [gitStatus] : (files ?? []);
    const total = (field: 'linesAdded' | 'linesRemoved') => counted.reduce((sum, lines) => sum + lines[field], 0);
    return {
        subtitle,
        changedFileCount: files && new Set(files.map(({ fullPath }) => fullPath)).size,
        changes: countedChanges(total('linesAdded'), total('linesRemoved')),
    };
}
