import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { OutsideScratchAreaError, type ScratchArea } from './scratchArea';
import { runShell } from './shell';

const MOST_BYTES = 10 * 1024 * 1024;

export interface FileFailure {
    success: false;
    code: 'invalid' | 'forbidden' | 'missing' | 'too_large' | 'unavailable' | 'unsupported';
    error: string;
}

export async function readScratchFile(area: ScratchArea, path: string, folder: string) {
    try {
        const file = area.inside(path, folder);
        const { size } = await stat(file);
        if (size > MOST_BYTES) return failure('too_large', 'The file is larger than 10 MB');
        const content = await readFile(file);
        const hash = createHash('sha256').update(content).digest('hex');
        return { success: true, content: content.toString('base64'), hash };
    } catch (error) {
        if (error instanceof OutsideScratchAreaError) return failure('forbidden', error.message);
        const { code, message } = error as NodeJS.ErrnoException;
        if (code === 'ENOENT') return failure('missing', `No such file: ${path}`);
        if (code === 'EISDIR') return failure('invalid', `That is a folder: ${path}`);
        return failure('unavailable', message);
    }
}

export async function readFileAtRevision(area: ScratchArea, path: string, revision: string, folder: string) {
    const object = quote(`${revision}:./${path}`);
    const shown = await runShell(area, `git cat-file -e ${object} && git show ${object} | base64`, folder);
    if (!shown.success) return failure('missing', `No such file at this revision: ${path}`);
    return { success: true, content: shown.stdout.replaceAll('\n', '') };
}

export function failure(code: FileFailure['code'], error: string): FileFailure {
    return { success: false, code, error };
}

/** Quotes a text for a POSIX shell. */
export function quote(text: string): string {
    return `'${text.replaceAll("'", "'\\''")}'`;
}
