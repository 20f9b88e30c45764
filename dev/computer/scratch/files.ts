/*
 * Reads a file as base64, from the disk or from a git revision, and answers expected failures with
 * a code instead of an exception. The first way is confined by `area.inside`; the second goes
 * through a shell, so its argument has to pass through `quote`.
 */
import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { OutsideScratchAreaError, type ScratchArea } from './scratchArea';
import { runShell } from './shell';

const TOO_LARGE = 'The file is too large for one answer';

export interface FileFailure {
    success: false;
    code: 'invalid' | 'forbidden' | 'missing' | 'too_large' | 'unavailable' | 'unsupported';
    error: string;
}

export async function readScratchFile(area: ScratchArea, path: string, folder: string, mostBytes: number) {
    try {
        const file = area.inside(path, folder);
        const { size } = await stat(file);
        // Checked before reading, so a file beyond the limit is never loaded.
        if (size > mostBytes) return failure('too_large', TOO_LARGE);
        const content = await readFile(file);
        const hash = createHash('sha256').update(content).digest('hex');
        return { success: true, content: content.toString('base64'), hash };
    } catch (error) {
        // Has to come before the checks of `code`: this error has none and would end up as
        // `unavailable`.
        if (error instanceof OutsideScratchAreaError) return failure('forbidden', error.message);
        const { code, message } = error as NodeJS.ErrnoException;
        if (code === 'ENOENT') return failure('missing', `No such file: ${path}`);
        if (code === 'EISDIR') return failure('invalid', `That is a folder: ${path}`);
        return failure('unavailable', message);
    }
}

export async function readFileAtRevision(
    area: ScratchArea,
    path: string,
    revision: string,
    folder: string,
    mostBytes: number,
) {
    // With `./` git looks from `folder` instead of the top: in `src`, `HEAD:./a.txt` means
    // `src/a.txt`.
    const object = quote(`${revision}:./${path}`);
    // The pipe reports only the success of `base64`, so `cat-file -e` has to find a missing file
    // first.
    const shown = await runShell(area, `git cat-file -e ${object} && git show ${object} | base64`, folder);
    if (!shown.success) return failure('missing', `No such file at this revision: ${path}`);
    const content = shown.stdout.replaceAll('\n', '');
    if (content.length * 0.75 > mostBytes) return failure('too_large', TOO_LARGE);
    return { success: true, content };
}

export function failure(code: FileFailure['code'], error: string): FileFailure {
    return { success: false, code, error };
}

/** Quotes a text for a POSIX shell. */
export function quote(text: string): string {
    return `'${text.replaceAll("'", "'\\''")}'`;
}
