import { createDiffStatsMap, parseNumStat } from '@/utils/git/numStat';
import { getCurrentBranchV2, parseStatusSummaryV2, type StatusFileV2 } from '@/utils/git/statusV2';
import { sessionBash } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import type { GitFileStatus, GitStatusFiles } from '../records';
import { projectFileAt } from './projectFiles';

const GIT = 'git -c core.quotepath=false';
const SEPARATOR = '---STAGED---';
const STATUS = `${GIT} status --porcelain=v2 --branch --untracked-files=all`;
/** The status names files from the session's folder, and so must the counts. */
const LINE_COUNTS = `${GIT} diff --numstat --relative && echo "${SEPARATOR}" && ${GIT} diff --cached --numstat --relative`;
const TIMEOUT_MS = 10_000;

const STATUS_WORDS = new Map<string, GitFileStatus['status']>([
    ['A', 'added'],
    ['D', 'deleted'],
    ['R', 'renamed'],
    ['C', 'renamed'],
    ['?', 'untracked'],
]);

export const getFileStatusV2 = (letter: string): GitFileStatus['status'] => STATUS_WORDS.get(letter) ?? 'modified';

export function parseGitStatusFilesV2(statusText: string, lineCountText: string): GitStatusFiles {
    const summary = parseStatusSummaryV2(statusText);
    // Only a line of its own separates: a file may have these words in its name.
    const [unstagedCounts, stagedCounts] = lineCountText
        .split(new RegExp(`^${SEPARATOR}\\r?$`, 'm'), 2)
        .map((part) => createDiffStatsMap(parseNumStat(part)));
    const entryOf = ({ path, from }: Pick<StatusFileV2, 'path' | 'from'>, letter: string, isStaged: boolean) => {
        const { fileName, filePath } = projectFileAt(path);
        const status = getFileStatusV2(letter);
        const counts = status === 'untracked' ? undefined : (isStaged ? stagedCounts : unstagedCounts)?.get(path);
        const { added: linesAdded = 0, removed: linesRemoved = 0 } = counts ?? {};
        const entry: GitFileStatus = { fileName, filePath, fullPath: path, status, isStaged, linesAdded, linesRemoved };
        if (from !== undefined) entry.oldPath = from;
        return entry;
    };

    const stagedFiles: GitFileStatus[] = [];
    const unstagedFiles: GitFileStatus[] = [];
    for (const file of summary.files) {
        if (!' .?'.includes(file.index)) stagedFiles.push(entryOf(file, file.index, true));
        if (!' .'.includes(file.working_dir)) unstagedFiles.push(entryOf(file, file.working_dir, false));
    }
    for (const path of summary.not_added) {
        if (path.endsWith('/')) console.warn(`Unexpected directory in untracked files: ${path}`);
        else unstagedFiles.push(entryOf({ path }, '?', false));
    }
    return {
        stagedFiles,
        unstagedFiles,
        branch: getCurrentBranchV2(summary),
        totalStaged: stagedFiles.length,
        totalUnstaged: unstagedFiles.length,
    };
}

/** Null outside a working copy, and when the computer cannot be asked. Never fails. */
export async function getGitStatusFiles(sessionId: string): Promise<GitStatusFiles | null> {
    try {
        const cwd = metadataOf(sessionId)?.path;
        if (!cwd) return null;
        const run = (command: string) => sessionBash(sessionId, { command, cwd, timeout: TIMEOUT_MS });
        // Both leave at once, which spares the list a round trip.
        const [statusCall, countsCall] = [run(STATUS), run(LINE_COUNTS)];
        const status = await statusCall;
        if (!status.success || status.exitCode !== 0) return null;
        const counts = await countsCall;
        const countText = counts.success && typeof counts.stdout === 'string' ? counts.stdout : '';
        return parseGitStatusFilesV2(status.stdout, countText);
    } catch (error) {
        console.error('Error fetching git status files for session', sessionId, ':', error);
        return null;
    }
}
