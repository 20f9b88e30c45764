import { decodeGitPath } from './gitPath';
import { outputLines } from './outputLines';

export interface DiffFileStat {
    /** For a renamed file the way git prints the rename, with an arrow. */
    file: string;
    changes: number;
    insertions: number;
    deletions: number;
    binary: boolean;
}

export interface DiffSummary {
    files: DiffFileStat[];
    insertions: number;
    deletions: number;
    changes: number;
    /** The number of changed files. */
    changed: number;
}

export interface MergedDiffSummary {
    stagedAdded: number;
    stagedRemoved: number;
    unstagedAdded: number;
    unstagedRemoved: number;
}

/** Keyed by the file's path. */
export type DiffStatsMap = Map<string, { added: number; removed: number; binary: boolean }>;

const LINE = /^(\d+|-)\t(\d+|-)\t(.+)$/s;
/** The paths of a moved file, of which git has quoted at least one. */
const QUOTED_MOVE = /^("(?:[^"\\]|\\.)*"|[^"].*) => ("(?:[^"\\]|\\.)*"|[^"]+)$/s;
/** Git quotes a path with one of these characters. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const QUOTED = /["\\\x00-\x1f\x7f]/;

function decodeName(printed: string): string {
    const [, from, to] = (printed.includes('"') && QUOTED_MOVE.exec(printed)) || [];
    return from && to ? `${decodeGitPath(from)} => ${decodeGitPath(to)}` : decodeGitPath(printed);
}

/** Reads the output of "diff --numstat". */
export function parseNumStat(output: string): DiffSummary {
    const summary: DiffSummary = { files: [], insertions: 0, deletions: 0, changes: 0, changed: 0 };
    for (const line of outputLines(output)) {
        const [, added, removed, path] = LINE.exec(line) ?? [];
        if (path === undefined) continue;
        const binary = added === '-' || removed === '-';
        const insertions = binary ? 0 : Number(added);
        const deletions = binary ? 0 : Number(removed);
        const changes = insertions + deletions;
        summary.files.push({ file: decodeName(path), changes, insertions, deletions, binary });
        summary.insertions += insertions;
        summary.deletions += deletions;
        summary.changes += changes;
        summary.changed++;
    }
    return summary;
}

export function mergeDiffSummaries(staged: DiffSummary, unstaged: DiffSummary): MergedDiffSummary {
    return {
        stagedAdded: staged.insertions,
        stagedRemoved: staged.deletions,
        unstagedAdded: unstaged.insertions,
        unstagedRemoved: unstaged.deletions,
    };
}

export function createDiffStatsMap(summary: DiffSummary): DiffStatsMap {
    return new Map(
        summary.files.map(({ file, insertions, deletions, binary }) => [
            file,
            { added: insertions, removed: deletions, binary },
        ]),
    );
}

/**
 * The name of a moved file as git counts its lines: "a/{old => new}/b", with what both paths share written once. Paths
 * that git has to quote are written out.
 */
export function movedName(from: string, to: string): string {
    if (QUOTED.test(from + to)) return `${from} => ${to}`;
    const shorter = Math.min(from.length, to.length);
    let [start, end] = [0, 0];
    for (let at = 0; at < shorter && from[at] === to[at]; at++) if (from[at] === '/') start = at + 1;
    // The part that both paths begin with and the part that both end with may share one slash.
    const most = shorter - start + (start > 0 ? 1 : 0);
    for (let at = 1; at <= most && from.at(-at) === to.at(-at); at++) if (from.at(-at) === '/') end = at;
    if (start + end === 0) return `${from} => ${to}`;
    const middle = (path: string) => path.slice(start, Math.max(start, path.length - end));
    return `${from.slice(0, start)}{${middle(from)} => ${middle(to)}}${from.slice(from.length - end)}`;
}
