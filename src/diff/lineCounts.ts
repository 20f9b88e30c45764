import { compareLines } from './hunks/compareLines';
import { watchFileHeaders } from './hunks/hunkHeader';
import { splitLines } from './hunks/splitLines';

interface LineCounts {
    additions: number;
    deletions: number;
}

/**
 * How many lines a patch adds and removes. For a well-formed patch this equals the rows that are drawn. Lines below a
 * bare "@@" count too.
 */
export function countPatchStats(patch: string): LineCounts {
    const counts = { additions: 0, deletions: 0 };
    const isFileHeader = watchFileHeaders();
    let inHunk = false;
    for (const line of splitLines(patch)) {
        if (isFileHeader(line)) continue;
        if (line.startsWith('@@')) inHunk = true;
        else if (line.startsWith('diff ')) inHunk = false;
        else if (inHunk && line[0] === '+') counts.additions++;
        else if (inHunk && line[0] === '-') counts.deletions++;
    }
    return counts;
}

export function countContentStats(oldText: string, newText: string): LineCounts {
    const counts = { additions: 0, deletions: 0 };
    for (const { type } of compareLines(oldText, newText)) {
        if (type === 'add') counts.additions++;
        else if (type === 'del') counts.deletions++;
    }
    return counts;
}
