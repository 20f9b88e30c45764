const HUNK_HEADER = /^@@ -\d+(?:,(\d+))? \+\d+(?:,(\d+))? @@/;

/** The "--- " and "+++ " lines that name files. While a hunk still owes lines, such a line is content. */
function fileHeaderLines(patch: string): string[] {
    const headers: string[] = [];
    let oldLeft = 0;
    let newLeft = 0;
    for (const line of patch.split('\n')) {
        const hunk = HUNK_HEADER.exec(line);
        if (hunk || line.startsWith('diff ')) {
            oldLeft = hunk ? Number(hunk[1] ?? 1) : 0;
            newLeft = hunk ? Number(hunk[2] ?? 1) : 0;
        } else if ((line.startsWith('--- ') && oldLeft <= 0) || (line.startsWith('+++ ') && newLeft <= 0)) {
            headers.push(line);
        } else if (!line.startsWith('\\')) {
            if (!line.startsWith('+')) oldLeft--;
            if (!line.startsWith('-')) newLeft--;
        }
    }
    return headers;
}

/** The files of a unified diff, in its order. A deleted one goes by the name that it had. */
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

/** Puts a header before bare hunks, from which the diff engine learns the file, and whether it is new or gone. */
export function materializeUnifiedDiffPatch(patch: string, file: string, type = 'update'): string {
    if (patch.startsWith('diff --git ') || fileHeaderLines(patch).length > 0) return patch;
    const from = type === 'add' ? '/dev/null' : `a/${file}`;
    const to = type === 'delete' ? '/dev/null' : `b/${file}`;
    return `--- ${from}\n+++ ${to}\n${patch}`;
}
