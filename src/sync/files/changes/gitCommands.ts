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

/** The answer for a file that is too long. It is never taken for content, because Base64 cannot begin like this. */
export const TOO_LONG = '>>';

/**
 * Of a file beyond the limit nothing is fetched. One byte beyond the limit is read, which tells that the file has grown
 * since.
 */
export function buildReadShortCommand(path: string, mostBytes: number): string {
    const file = quoteShellPath(path);
    const read = `head -c ${mostBytes + 1} ${file} | base64`;
    const answer = `if test $(wc -c < ${file}) -gt ${mostBytes}; then echo '${TOO_LONG}'; else ${read}; fi`;
    return `test -f ${file} && test -r ${file} && ${answer}`;
}

/** Prints a text only if it is within the limit. */
export const buildPrintWithinCommand = (print: string, mostBytes: number): string =>
    `test $(${print} | wc -c) -le ${mostBytes} && ${print}`;
