import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';

interface DiffCommandOptions {
    contextLines?: number;
    /** The earlier path of a moved file. Without this path git would call the file new. */
    oldPath?: string;
    /**
     * Shows nothing but the deletion. A folder may have taken the file's name since, and git would show the files in
     * there too.
     */
    isDeleted?: boolean;
    /** Further options for git, with a blank at the end. */
    options?: string;
    /** Compares with the file in the folder even if git no longer tracks it. */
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
 * Without "./" git would look for the path from the top of the repository, not from the session's folder. "--filters"
 * prints the picture itself even if the repository holds only a pointer to it.
 */
export const buildGitShowCommand = (path: string): string =>
    gitCommand('cat-file', `--filters HEAD:./${quoteShellPath(path)}`);

export const buildGitShowBase64Command = (path: string): string => `${buildGitShowCommand(path)} | base64`;

/** Begins an answer that tells where a link leads. Base64 cannot begin like this. */
export const LINK = '> ';

/** For a symbolic link the command prints where the link leads, even if nothing is there. */
export function buildReadNewFileCommand(path: string, mostBytes: number): string {
    const file = quoteShellPath(path);
    return `test -L ${file} && printf '${LINK}' && readlink ${file} || { ${buildReadStartCommand(path, mostBytes)}; }`;
}

/** Reads one byte beyond the limit, which is enough to tell that a file is larger. */
export function buildReadStartCommand(path: string, mostBytes: number): string {
    const file = quoteShellPath(path);
    return `test -f ${file} && test -r ${file} && head -c ${mostBytes + 1} ${file} | base64`;
}
