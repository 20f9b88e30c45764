import { t } from '@/text/t';
import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { ownEntry } from '@/utils/values/ownEntry';
import { sessionBash, sessionReadFile } from '../ops/sessionFiles';
import type { FileCacheEntry } from '../records';
import { storage } from '../storage/storage';
import { hasBinaryExtension } from './fileKinds';
import { readFileText } from './readFileText';
import { resolveSessionFilePath } from './sessionFileLinks';

const DIFF_TIMEOUT_MS = 5_000;

export interface FileTarget {
    sessionId: string;
    /** Names the file for the read, and in the cache. */
    absolutePath: string;
    /** Null for what git cannot be asked about: the session's folder itself, and anything outside it. */
    inGit: { cwd: string; path: string } | null;
}

export type ShownFile = Pick<FileCacheEntry, 'content' | 'diff' | 'isBinary'>;

export function resolveFileTarget(sessionId: string, path: string, folder: string | null | undefined): FileTarget {
    const link = resolveSessionFilePath(path, folder);
    const below = link?.relativePath;
    const inGit = folder && below && below !== '.' ? { cwd: folder, path: below } : null;
    return { sessionId, absolutePath: link?.absolutePath ?? path, inGit };
}

export function cachedFile({ sessionId, absolutePath }: FileTarget): FileCacheEntry | undefined {
    return ownEntry(ownEntry(storage.getState().sessionFileCache, sessionId) ?? {}, absolutePath);
}

/** What is not staged of a file. */
export const fileDiffCommand = (path: string) => gitCommand('diff', `-- ${quoteShellPath(path)}`);

/** Only git's own word that nothing has changed clears a diff that is known. */
async function fetchDiff(target: FileTarget): Promise<string | null> {
    if (!target.inGit) return null;
    const command = fileDiffCommand(target.inGit.path);
    const answer = await sessionBash(target.sessionId, { command, cwd: target.inGit.cwd, timeout: DIFF_TIMEOUT_MS });
    if (answer.success && typeof answer.stdout === 'string') {
        if (answer.stdout.trim()) return answer.stdout;
        if (answer.exitCode === 0) return null;
    }
    return cachedFile(target)?.diff ?? null;
}

/**
 * Brings a file and its uncommitted diff into the store's cache, and gives what went wrong, or null. After the signal
 * nothing more is asked for or stored. `onStart` is given the first lines of a long file while the rest is decoded.
 */
export async function loadFile(
    target: FileTarget,
    signal?: AbortSignal,
    onStart?: (start: ShownFile) => void,
): Promise<string | null> {
    const { sessionId, absolutePath } = target;
    const store = (text: string | null, diff: string | null) => {
        storage.getState().applyFileCache(sessionId, absolutePath, text ?? '', diff, text === null);
        return null;
    };
    if (hasBinaryExtension(absolutePath)) return store(null, null);
    const diff = await fetchDiff(target);
    if (signal?.aborted) return null;
    const answer = await sessionReadFile(sessionId, absolutePath);
    if (signal?.aborted) return null;
    if (!answer.success || typeof answer.content !== 'string') {
        return (typeof answer.error === 'string' && answer.error) || t('files.failedToRead');
    }
    const text = await readFileText(
        answer.content,
        onStart && ((content) => onStart({ content, diff, isBinary: false })),
    );
    return signal?.aborted ? null : store(text, diff);
}
