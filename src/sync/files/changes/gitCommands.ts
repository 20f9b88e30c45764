import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';

interface DiffCommandOptions {
    contextLines?: number;
    /** Where a moved file comes from: without it git would call the file new. */
    oldPath?: string;
}

export function buildGitDiffCommand(path: string, { contextLines, oldPath }: DiffCommandOptions = {}): string {
    const context = contextLines === undefined ? '' : `-U${contextLines} `;
    const paths = oldPath === undefined ? [path] : [oldPath, path];
    return gitCommand('diff', `HEAD ${context}-- ${paths.map(quoteShellPath).join(' ')}`);
}

/**
 * Without "./" git would look from the top of the repository, not from the session's folder. The filters bring the
 * picture itself where the repository holds only a pointer to it.
 */
export function buildGitShowBase64Command(path: string): string {
    return `${gitCommand('cat-file', `--filters HEAD:./${quoteShellPath(path)}`)} | base64`;
}

/** One byte beyond the limit tells of a larger file, of which nothing more is fetched. */
export function buildReadStartCommand(path: string, mostBytes: number): string {
    const file = quoteShellPath(path);
    return `test -f ${file} && test -r ${file} && head -c ${mostBytes + 1} ${file} | base64`;
}
