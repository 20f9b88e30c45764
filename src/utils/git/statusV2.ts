/*
 * Reads git's second status format line by line, choosing by the first character: headers fill the
 * branch, the stash count or ready-made counts, "?" and "!" lines give untracked and ignored
 * paths, and the rest are matched as entries. Entries go both into `files` and to a sorter that
 * builds the lists, while untracked paths go to the sorter only. The functions at the end answer
 * questions from the finished summary and prefer the computer's counts to the lengths of the
 * lists.
 */
import { decodeGitPath } from './gitPath';
import { outputLines } from './outputLines';
import { countStatus, type StatusCounts, type StatusLists, StatusSorter } from './statusLists';

export interface StatusFileV2 {
    index: string;
    working_dir: string;
    /**
     * Four characters, "N..." for what is not a submodule.
     */
    submoduleState: string;
    /**
     * For an unmerged entry, `modeHead` and `modeIndex` hold the modes of stages 1 and 2. That of stage 3 is not kept.
     */
    modeHead: string;
    modeIndex: string;
    modeWorktree: string;
    hashHead: string;
    hashIndex: string;
    path: string;
    /** How alike a renamed or copied file is to the one it came from, in percent. */
    renameScore?: number;
    from?: string;
}

interface BranchInfo {
    oid?: string;
    head?: string;
    upstream?: string;
    ahead?: number;
    behind?: number;
}

export interface StatusSummaryV2 extends StatusLists {
    files: StatusFileV2[];
    /**
     * Left out of the counts, so ignored files alone do not make a repository dirty.
     */
    ignored: string[];
    branch: BranchInfo;
    stashCount?: number;
    /** Set if the computer has counted the files (`countFiles`). Then the lists are empty. */
    counts?: StatusCounts;
}

export interface TrackingInfo {
    ahead: number;
    behind: number;
}

const HEADER = /^# branch\.(oid|head|upstream) (.+)$/s;
/**
 * The signs are matched outside the groups: "+12 -3" gives ahead 12 and behind 3, both positive.
 */
const AHEAD_BEHIND = /^# branch\.ab \+(\d+) -(\d+)$/;
const STASH = /^# stash (\d+)$/;
/**
 * The numbers stand in the order in which the awk program of `countFiles` prints them: staged,
 * modified, untracked, conflicted, total.
 */
const FILES = /^# files (\d+) (\d+) (\d+) (\d+) (\d+)$/;

/** The names of the groups are the fields of an entry. */
const LETTERS = '(?<index>.)(?<working_dir>.) (?<submoduleState>.{4})';
const HEAD_AND_INDEX = '(?<modeHead>\\d{6}) (?<modeIndex>\\d{6})';
/**
 * Kept apart from the other modes, because an unmerged entry has the mode of stage 3 in between.
 */
const WORKTREE = '(?<modeWorktree>\\d{6})';
const HASHES = '(?<hashHead>[0-9a-f]+) (?<hashIndex>[0-9a-f]+)';
/**
 * Their order must be that of "12u" in `readEntry`, which picks a shape by position. In the
 * second, a tab ends the new path and the old one follows; a tab within a name is no obstacle,
 * since git quotes it as an escape.
 */
const ENTRIES = [
    `1 ${LETTERS} ${HEAD_AND_INDEX} ${WORKTREE} ${HASHES} (?<path>.+)`,
    `2 ${LETTERS} ${HEAD_AND_INDEX} ${WORKTREE} ${HASHES} [RC](?<renameScore>\\d{1,3}) (?<path>[^\\t]+)\\t(?<from>.+)`,
    `u ${LETTERS} ${HEAD_AND_INDEX} \\d{6} ${WORKTREE} ${HASHES} [0-9a-f]+ (?<path>.+)`,
].map((shape) => new RegExp(`^${shape}$`, 's'));

/** Reads the output of "status --porcelain=v2", with or without its branch and stash lines. */
export function parseStatusSummaryV2(output: string): StatusSummaryV2 {
    const files: StatusFileV2[] = [];
    const ignored: string[] = [];
    const branch: BranchInfo = {};
    const sorter = new StatusSorter({ unchanged: ' .', renamed: 'RC' });
    // Starts empty and is spread into the result, so a key exists only if its line was there.
    const told: Pick<StatusSummaryV2, 'stashCount' | 'counts'> = {};
    for (const line of outputLines(output)) {
        if (line.startsWith('#')) {
            readBranch(line, branch);
            const stash = STASH.exec(line);
            if (stash) told.stashCount = Number(stash[1]);
            const counts = FILES.exec(line)?.slice(1).map(Number);
            if (counts) {
                const [staged = 0, modified = 0, untracked = 0, conflicted = 0, total = 0] = counts;
                told.counts = { staged, modified, untracked, conflicted, total };
            }
        } else if (line.startsWith('? ') && line.length > 2) {
            // Decoded here, as the sorter stores paths as it gets them. The check of the length
            // drops a line without a path.
            sorter.addUntracked(decodeGitPath(line.slice(2)));
        } else if (line.startsWith('! ') && line.length > 2) {
            ignored.push(decodeGitPath(line.slice(2)));
        } else {
            const file = readEntry(line);
            // A kind of entry that is unknown or malformed is skipped, and reading goes on.
            if (!file) continue;
            files.push(file);
            sorter.add(file.path, file.index, file.working_dir);
        }
    }
    return { files, ...sorter.result(), ignored, branch, ...told };
}

function readBranch(line: string, branch: BranchInfo): void {
    const [, name, value] = HEADER.exec(line) ?? [];
    if (name) branch[name as 'oid' | 'head' | 'upstream'] = value;
    const counts = AHEAD_BEHIND.exec(line);
    if (!counts) return;
    branch.ahead = Number(counts[1]);
    branch.behind = Number(counts[2]);
}

function readEntry(line: string): StatusFileV2 | null {
    // Any other first character gives -1, hence no shape, and the result is null.
    const shape = ENTRIES['12u'.indexOf(line.charAt(0))];
    const fields = shape?.exec(line)?.groups;
    if (!fields) return null;
    // Field by field: spreading the groups of a match takes several times as long.
    const file: StatusFileV2 = {
        index: fields.index!,
        working_dir: fields.working_dir!,
        submoduleState: fields.submoduleState!,
        modeHead: fields.modeHead!,
        modeIndex: fields.modeIndex!,
        modeWorktree: fields.modeWorktree!,
        hashHead: fields.hashHead!,
        hashIndex: fields.hashIndex!,
        path: decodeGitPath(fields.path!),
    };
    const { from, renameScore } = fields;
    // Only the shape for "2" has these groups. For other entries both keys are absent rather than
    // undefined.
    return from === undefined ? file : { ...file, renameScore: Number(renameScore), from: decodeGitPath(from) };
}

/** Null for a detached head and before the first commit. */
export function getCurrentBranchV2(status: StatusSummaryV2): string | null {
    const { head } = status.branch;
    return !head || head === '(detached)' || head === '(initial)' ? null : head;
}

export function getStatusCountsV2(status: StatusSummaryV2): StatusCounts {
    // Untracked paths are not in `files`, so they are added. The computer's total includes them as
    // well, so both ways agree.
    return status.counts ?? countStatus(status, status.files.length + status.not_added.length);
}

export function hasUpstreamV2(status: StatusSummaryV2): boolean {
    return !!status.branch.upstream;
}

export function getTrackingInfoV2(status: StatusSummaryV2): TrackingInfo | null {
    if (!hasUpstreamV2(status)) return null;
    // Git may name an upstream and give no numbers; both then count as 0.
    return { ahead: status.branch.ahead ?? 0, behind: status.branch.behind ?? 0 };
}

export function isDirtyV2(status: StatusSummaryV2): boolean {
    // Goes by the total, because after counting by the computer the lists are empty even if files
    // have changed.
    return getStatusCountsV2(status).total > 0;
}
