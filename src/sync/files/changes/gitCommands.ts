import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';

interface DiffCommandOptions {
    contextLines?: number;
    /** Where a moved file comes from: without it git would call the file new. */
    oldPath?: string;
    /** A folder may have taken its name since, whose files are others. */
    isDeleted?: boolean;
    /** Further options of git's, with a blank at the end. */
    options?: string;
    /** Also where git no longer follows the file. */
    inFolder?: boolean;
}

export function buildGitDiffCommand(path: string, given: DiffCommandOptions = {}): string {
    const { contextLines, oldPath, isDeleted, options = '', inFolder = false } = given;
    const filter = isDeleted ? '--diff-filter=D ' : '';
    const context = contextLines === undefined ? '' : `-U${contextLines} `;
    const paths = oldPath === undefined ? [path] : [oldPath, path];
    const base = inFolder ? `HEAD:./${quoteShellPath(path)}` : 'HEAD';
    return gitCommand('diff', `${filter}${options}${base} ${context}-- ${paths.map(quoteShellPath).join(' ')}`);
}

/**
 * Without "./" git would look from the top of the repository, not from the session's folder. The filters bring the
 * picture itself where the repository holds only a pointer to it.
 */
export const buildGitShowCommand = (path: string): string =>
    gitCommand('cat-file', `--filters HEAD:./${quoteShellPath(path)}`);

export const buildGitShowBase64Command = (path: string): string => `${buildGitShowCommand(path)} | base64`;

/** Begins what tells of a link, and no base64. */
export const LINK = '> ';

/** A link tells where it leads, also where nothing is there. */
export function buildReadNewFileCommand(path: string, mostBytes: number): string {
    const file = quoteShellPath(path);
    return `test -L ${file} && printf '${LINK}' && readlink ${file} || { ${buildReadStartCommand(path, mostBytes)}; }`;
}

/** One byte beyond the limit tells of a larger file, of which nothing more is fetched. */
export function buildReadStartCommand(path: string, mostBytes: number): string {
    const file = quoteShellPath(path);
    return `test -f ${file} && test -r ${file} && head -c ${mostBytes + 1} ${file} | base64`;
}
