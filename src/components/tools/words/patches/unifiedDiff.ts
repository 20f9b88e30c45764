import { watchFileHeaders } from '@/diff/hunks/hunkHeader';

const fileHeaderLines = (patch: string): string[] => patch.split('\n').filter(watchFileHeaders());

/** The files of a unified diff, in its order. A deleted file is listed under its old name. */
export function unifiedDiffFiles(patch: string): string[] {
    return fileHeaderLines(patch).flatMap((line, at, headers) => {
        if (!line.startsWith('+++ ')) return [];
        const before = headers[at - 1];
        const isDeleted = line === '+++ /dev/null' && before?.startsWith('--- ');
        return isDeleted ? before!.replace(/^--- (?:a\/)?/, '') : line.replace(/^\+\+\+ (?:b\/)?/, '');
    });
}

export const parseUnifiedDiff = (patch: string): { fileName?: string } => ({
    fileName: unifiedDiffFiles(patch).at(-1),
});

/**
 * Puts a file header before bare hunks. From it the diff engine learns which file changes, and whether it is added or
 * deleted.
 */
export function materializeUnifiedDiffPatch(patch: string, file: string, type = 'update'): string {
    if (patch.startsWith('diff --git ') || fileHeaderLines(patch).length > 0) return patch;
    const from = type === 'add' ? '/dev/null' : `a/${file}`;
    const to = type === 'delete' ? '/dev/null' : `b/${file}`;
    return `--- ${from}\n+++ ${to}\n${patch}`;
}
