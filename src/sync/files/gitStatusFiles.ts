import { JorviError } from '@/utils/errors/jorviError';
import { gitCommand } from '@/utils/git/gitCommand';
import { createDiffStatsMap, type DiffStatsMap, movedName, parseNumStat } from '@/utils/git/numStat';
import { getCurrentBranchV2, parseStatusSummaryV2, type StatusFileV2 } from '@/utils/git/statusV2';
import { isWorktreePath } from '@/utils/paths/worktreePath';
import { textOrEmpty } from '@/utils/values/fields';
import { NO_REPOSITORY } from '../ops/gitStatusSync';
import { NOT_REACHED, sessionBash } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import type { GitFileStatus, GitStatusFiles } from '../records';
import { projectFileAt } from './projectFiles';

const SEPARATOR = '---STAGED---';
const STATUS = gitCommand('status', '--porcelain=v2 --branch --untracked-files=all');
/** "--relative", because the status names files relative to the session's folder as well. */
const countLines = (what = '') => gitCommand('diff', `${what}--numstat --relative`);
/**
 * Counts the lines that are not staged, those that are, and all since the last commit. A new repository has no last
 * commit.
 */
const LINE_COUNTS = `${countLines()} && echo "${SEPARATOR}" && ${countLines('--cached ')} && echo "${SEPARATOR}" && (${countLines('HEAD ')} || true)`;
const TIMEOUT_MS = 10_000;

const STATUS_WORDS = new Map<string, GitFileStatus['status']>([
    ['A', 'added'],
    ['D', 'deleted'],
    ['R', 'renamed'],
    ['C', 'renamed'],
    ['?', 'untracked'],
]);

/** Git lists the files inside a new folder. Only a folder that is a repository of its own is listed as a whole. */
export const isFolder = (path: string): boolean => path.endsWith('/');

export const getFileStatusV2 = (letter: string): GitFileStatus['status'] => STATUS_WORDS.get(letter) ?? 'modified';

type Listed = Pick<StatusFileV2, 'path' | 'from'> & Partial<Pick<StatusFileV2, 'index' | 'working_dir'>>;

/** If one side of a conflict has deleted a file, the folder still holds the version of the other side. */
const isStillThere = ({ index, working_dir }: Listed, letter: string): boolean =>
    letter === 'D' && (index === 'U' || working_dir === 'U');

export function parseGitStatusFilesV2(statusText: string, lineCountText: string): GitStatusFiles {
    const summary = parseStatusSummaryV2(statusText);
    // Only a line of its own counts as the separator, because a file's name may contain these words.
    const [unstagedCounts, stagedCounts, allCounts] = lineCountText
        .split(new RegExp(`^${SEPARATOR}\\r?$`, 'm'), 3)
        .map((part) => createDiffStatsMap(parseNumStat(part)));
    const countsOf = (counts: DiffStatsMap | undefined, { path, from }: Pick<StatusFileV2, 'path' | 'from'>) =>
        counts?.get(path) ?? (from === undefined ? undefined : counts?.get(movedName(from, path)));
    const entryOf = (file: Listed, letter: string, isStaged: boolean) => {
        const { path, from } = file;
        const { fileName, filePath } = projectFileAt(path);
        const status = isStillThere(file, letter) ? 'modified' : getFileStatusV2(letter);
        const counts = status === 'untracked' ? undefined : countsOf(isStaged ? stagedCounts : unstagedCounts, file);
        const { added: linesAdded = 0, removed: linesRemoved = 0 } = counts ?? {};
        const entry: GitFileStatus = { fileName, filePath, fullPath: path, status, isStaged, linesAdded, linesRemoved };
        if (from !== undefined) entry.oldPath = from;
        return entry;
    };

    const stagedFiles: GitFileStatus[] = [];
    const unstagedFiles: GitFileStatus[] = [];
    for (const file of summary.files) {
        const [isStaged, isChanged] = [!' .?'.includes(file.index), !' .'.includes(file.working_dir)];
        if (isStaged) stagedFiles.push(entryOf(file, file.index, true));
        if (isChanged) unstagedFiles.push(entryOf(file, file.working_dir, false));
        const all = isStaged && isChanged && countsOf(allCounts, file);
        if (all) stagedFiles.at(-1)!.sinceCommit = { added: all.added, removed: all.removed };
    }
    for (const path of summary.not_added) {
        if (!isFolder(path) || !isWorktreePath(`/${path}`)) unstagedFiles.push(entryOf({ path }, '?', false));
    }
    return {
        stagedFiles,
        unstagedFiles,
        branch: getCurrentBranchV2(summary),
        totalStaged: stagedFiles.length,
        totalUnstaged: unstagedFiles.length,
    };
}

/** Null outside of a working copy. Throws if the computer gave no answer, with a `JorviError` if it gave a reason. */
export async function getGitStatusFiles(sessionId: string): Promise<GitStatusFiles | null> {
    const cwd = metadataOf(sessionId)?.path;
    if (!cwd) throw new Error('No session path');
    const run = (command: string) => sessionBash(sessionId, { command, cwd, timeout: TIMEOUT_MS });
    // Both calls are sent at once, which saves a round trip.
    const [statusCall, countsCall] = [run(STATUS), run(LINE_COUNTS)];
    const status = await statusCall;
    const reason = textOrEmpty(status.stderr) || textOrEmpty(status.error);
    // Git also ends with this code if it refuses a repository of another user. Then it names the setting that allows
    // it.
    if (status.exitCode === NO_REPOSITORY && !reason.includes('safe.directory')) return null;
    if (!status.success || status.exitCode !== 0 || typeof status.stdout !== 'string') {
        if (!reason || status.exitCode === NOT_REACHED) throw new Error('The computer did not answer');
        throw new JorviError(reason, true);
    }
    const counts = await countsCall;
    const countText = counts.success && typeof counts.stdout === 'string' ? counts.stdout : '';
    return parseGitStatusFilesV2(status.stdout, countText);
}
