/*
 * Turns text that git printed into the flat summary record of a working copy. Both entry points
 * parse the status with the functions for its format, then pass file counts and two parsed numstat
 * texts through one shared helper, so the counts have the same shape for either format. Git is not
 * run here; besides the arguments, only the clock is read.
 */
import { type DiffSummary, mergeDiffSummaries, parseNumStat } from '@/utils/git/numStat';
import { getStatusCounts, isDirty, parseStatusSummary } from '@/utils/git/status';
import type { StatusCounts } from '@/utils/git/statusLists';
import {
    getCurrentBranchV2,
    getStatusCountsV2,
    getTrackingInfoV2,
    isDirtyV2,
    parseStatusSummaryV2,
} from '@/utils/git/statusV2';
import type { GitStatus } from '../records';

/** The summary of a working copy from what git printed: its status, and the line counts of both kinds of change. */
export function parseGitStatusV2(status: string, unstagedNumStat = '', stagedNumStat = ''): GitStatus {
    const summary = parseStatusSummaryV2(status);
    const tracking = getTrackingInfoV2(summary);
    // Ahead, behind and stash counts are absent as keys where the status has none, while a missing
    // upstream is an explicit null.
    return {
        branch: getCurrentBranchV2(summary),
        isDirty: isDirtyV2(summary),
        ...counts(getStatusCountsV2(summary), parseNumStat(unstagedNumStat), parseNumStat(stagedNumStat)),
        upstreamBranch: summary.branch.upstream ?? null,
        ...(tracking && { aheadCount: tracking.ahead, behindCount: tracking.behind }),
        ...(summary.stashCount !== undefined && { stashCount: summary.stashCount }),
    };
}

/** The same from git's older status format (porcelain v1), which names neither branch nor stashes. */
export function parseGitStatus(
    branch: string | null,
    status: string,
    unstagedNumStat = '',
    stagedNumStat = '',
): GitStatus {
    const summary = parseStatusSummary(status);
    // An empty branch name becomes null, like a missing one.
    return {
        branch: branch || null,
        isDirty: isDirty(summary),
        ...counts(getStatusCounts(summary), parseNumStat(unstagedNumStat), parseNumStat(stagedNumStat)),
    };
}

function counts(files: StatusCounts, unstaged: DiffSummary, staged: DiffSummary) {
    // Staged goes first here, though it comes last in the parameters. Both have one type, so the
    // compiler would not notice a swap.
    const lines = mergeDiffSummaries(staged, unstaged);
    const linesAdded = lines.stagedAdded + lines.unstagedAdded;
    const linesRemoved = lines.stagedRemoved + lines.unstagedRemoved;
    return {
        modifiedCount: files.modified,
        untrackedCount: files.untracked,
        stagedCount: files.staged,
        stagedLinesAdded: lines.stagedAdded,
        stagedLinesRemoved: lines.stagedRemoved,
        unstagedLinesAdded: lines.unstagedAdded,
        unstagedLinesRemoved: lines.unstagedRemoved,
        linesAdded,
        linesRemoved,
        linesChanged: linesAdded + linesRemoved,
        lastUpdatedAt: Date.now(),
    };
}
