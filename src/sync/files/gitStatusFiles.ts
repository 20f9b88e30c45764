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
/** The status names files from the session's folder, and so must the counts. */
const countLines = (what = '') => gitCommand('diff', `${what}--numstat --relative`);
/** What is not staged, what is, and both since the last commit, which a new repository does not have. */
const LINE_COUNTS = `${countLines()} && echo "${SEPARATOR}" && ${countLines('--cached ')} && echo "${SEPARATOR}" && (${countLines('HEAD ')} || true)`;
const TIMEOUT_MS = 10_000;

const STATUS_WORDS = new Map<string, GitFileStatus['status']>([
    ['A', 'added'],
    ['D', 'deleted'],
    ['R', 'renamed'],
    ['C', 'renamed'],
    ['?', 'untracked'],
]);

/** Git lists the files of a new folder. Only one that is a repository of its own stands there as a whole. */
export const isFolder = (path: string): boolean => path.endsWith('/');

export const getFileStatusV2 = (letter: string): GitFileStatus['status'] => STATUS_WORDS.get(letter) ?? 'modified';

type Listed = Pick<StatusFileV2, 'path' | 'from'> & Partial<Pick<StatusFileV2, 'index' | 'working_dir'>>;

/** Where one side of a conflict has deleted a file, the folder holds that of the other side. */
const isStillThere = ({ index, working_dir }: Listed, letter: string): boolean =>
    letter === 'D' && (index === 'U' || working_dir === 'U');

export function parseGitStatusFilesV2(statusText: string, lineCountText: string): GitStatusFiles {
    const summary = parseStatusSummaryV2(statusText);
    // Only a line of its own separates: a file may have these words in its name.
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

/** Null outside a working copy. Fails where the computer did not tell, with a `JorviError` where it said why. */
export async function getGitStatusFiles(sessionId: string): Promise<GitStatusFiles | null> {
    const cwd = metadataOf(sessionId)?.path;
    if (!cwd) throw new Error('No session path');
    const run = (command: string) => sessionBash(sessionId, { command, cwd, timeout: TIMEOUT_MS });
    // Both leave at once, which spares the list a round trip.
    const [statusCall, countsCall] = [run(STATUS), run(LINE_COUNTS)];
    const status = await statusCall;
    const reason = textOrEmpty(status.stderr) || textOrEmpty(status.error);
    // Git ends in the same way where it refuses another user's repository, and then names the setting that allows it.
    if (status.exitCode === NO_REPOSITORY && !reason.includes('safe.directory')) return null;
    if (!status.success || status.exitCode !== 0 || typeof status.stdout !== 'string') {
        if (!reason || status.exitCode === NOT_REACHED) throw new Error('The computer did not answer');
        throw new JorviError(reason, true);
    }
    const counts = await countsCall;
    const countText = counts.success && typeof counts.stdout === 'string' ? counts.stdout : '';
    return parseGitStatusFilesV2(status.stdout, countText);
}
