import { JorviError } from '@/utils/errors/jorviError';
import { gitCommand } from '@/utils/git/gitCommand';
import { createDiffStatsMap, type DiffStatsMap, movedName, parseNumStat } from '@/utils/git/numStat';
import { getCurrentBranchV2, parseStatusSummaryV2, type StatusFileV2 } from '@/utils/git/statusV2';
import { isWorktreePath } from '@/utils/paths/worktreePath';
import { NO_REPOSITORY } from '../ops/gitStatusSync';
import { NOT_REACHED } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import type { GitFileStatus, GitStatusFiles } from '../records';
import { isWorkingCopy } from './isWorkingCopy';
import { fetchList } from './printed/printedList';
import { projectFileAt } from './projectFiles';

const SEPARATOR = '---STAGED---';
/** Only a line of its own counts, because a file's name may contain these words. Windows prints a blank behind them. */
const SEPARATOR_LINE = new RegExp(`^${SEPARATOR}[ \\r]*$`, 'm');
/** "--relative", because the status names files relative to the session's folder as well. */
const countLines = (what = '') => gitCommand('diff', `${what}--numstat --relative`);
/**
 * Lists the files, and counts the lines that are not staged, those that are, and all since the last commit. A new
 * repository has no last commit, and a list without counts is better than none.
 */
const COUNTS = [countLines(), countLines('--cached '), countLines('HEAD ')].join(` && echo ${SEPARATOR} && `);
const STATUS = gitCommand('status', '--porcelain=v2 --branch --untracked-files=all');
const LISTING = `${STATUS} && echo ${SEPARATOR} && (${COUNTS} || echo none)`;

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

type LineCounts = NonNullable<GitFileStatus['sinceCommit']>;

const sumOf = (gone?: LineCounts, come?: LineCounts): LineCounts | undefined =>
    gone && come ? { added: gone.added + come.added, removed: gone.removed + come.removed } : (come ?? gone);

/** If one side of a conflict has deleted a file, the folder still holds the version of the other side. */
const isStillThere = ({ index, working_dir }: Listed, letter: string): boolean =>
    letter === 'D' && (index === 'U' || working_dir === 'U');

export function parseGitStatusFilesV2(statusText: string, lineCountText: string): GitStatusFiles {
    const summary = parseStatusSummaryV2(statusText);
    const [unstagedCounts, stagedCounts, allCounts] = lineCountText
        .split(SEPARATOR_LINE, 3)
        .map((part) => createDiffStatsMap(parseNumStat(part)));
    const countsOf = (counts: DiffStatsMap | undefined, { path, from }: Pick<StatusFileV2, 'path' | 'from'>) => {
        if (from === undefined) return counts?.get(path);
        // If most of a moved file was written anew since, git counts it as one file that has gone and one that has come.
        return counts?.get(movedName(from, path)) ?? sumOf(counts?.get(from), counts?.get(path));
    };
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

/** Null if git did not list the files to the end. */
function readListing(text: string): GitStatusFiles | null {
    const end = text.search(SEPARATOR_LINE);
    return end < 0 ? null : parseGitStatusFilesV2(text.slice(0, end), text.slice(text.indexOf('\n', end) + 1));
}

/** Null outside of a working copy. Throws if the computer gave no answer, with a `JorviError` if it gave a reason. */
export async function getGitStatusFiles(sessionId: string): Promise<GitStatusFiles | null> {
    if (!metadataOf(sessionId)?.path) throw new Error('No session path');
    const fetched = await fetchList({ sessionId, print: LISTING, read: readListing });
    if (fetched.kind === 'read' && fetched.content) return fetched.content;
    const { error = '', exitCode = NOT_REACHED } = fetched.kind === 'failed' ? fetched : {};
    if (exitCode === NO_REPOSITORY && !(await isWorkingCopy(sessionId, error))) return null;
    if (!error || exitCode === NOT_REACHED) throw new Error('The computer did not answer');
    throw new JorviError(error, true);
}
