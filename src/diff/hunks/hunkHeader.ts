import type { DiffHunk } from './hunk';

const HUNK_HEADER = /^@+ -(\d+)(?:,(\d+))? \+(\d+)(?:,(\d+))? @+ ?/;

export function readHunkHeader(line: string): Omit<DiffHunk, 'lines'> | null {
    const match = line.startsWith('@') ? HUNK_HEADER.exec(line) : null;
    if (!match) return null;
    const [header, oldStart, oldLines = 1, newStart, newLines = 1] = match;
    return {
        oldStart: Number(oldStart),
        oldLines: Number(oldLines),
        newStart: Number(newStart),
        newLines: Number(newLines),
        section: line.slice(header.length),
    };
}

/**
 * Returns a function that tells whether a line is a file header: "--- " or "+++ " with a path. A removed line "-- note"
 * and an added line "++ i" look the same, so as long as the hunk's header promises more lines on that side, they are
 * content. The function must see every line of a patch, in order.
 */
export function watchFileHeaders(): (line: string) => boolean {
    let oldLeft = 0;
    let newLeft = 0;
    return (line) => {
        const header = readHunkHeader(line);
        if (header || line.startsWith('diff -')) {
            oldLeft = header?.oldLines ?? 0;
            newLeft = header?.newLines ?? 0;
            return false;
        }
        if ((oldLeft <= 0 && line.startsWith('--- ')) || (newLeft <= 0 && line.startsWith('+++ '))) return true;
        const sign = line[0] ?? ' ';
        if (sign === '-' || sign === ' ') oldLeft--;
        if (sign === '+' || sign === ' ') newLeft--;
        return false;
    };
}
