import { t } from '@/text/t';
import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { textOrEmpty } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import { sessionBash, sessionReadFile } from '../ops/sessionFiles';
import type { FileCacheEntry } from '../records';
import { storage } from '../storage/storage';
import { hasBinaryExtension } from './fileKinds';
import { askFileVersion, type FetchedFile, type FileOnComputer, MOST_AT_ONCE, readLongFile } from './longFile';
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

async function readAtOnce(
    { sessionId, path }: FileOnComputer,
    onStart?: (lines: string) => void,
): Promise<FetchedFile> {
    const { success, content, error } = await sessionReadFile(sessionId, path);
    if (success && typeof content === 'string') return { kind: 'read', text: await readFileText(content, onStart) };
    return { kind: 'failed', error: textOrEmpty(error) || t('files.failedToRead') };
}

/** Of long files: whoever comes back to one that is still the same does not fetch it again. */
const checksums = new WeakMap<FileCacheEntry, string>();

/**
 * Brings a file and its uncommitted diff into the store's cache, and gives what went wrong, or null. After the signal
 * nothing more is asked for or stored. `onStart` is given the first lines of a long file while the rest is fetched or
 * decoded.
 */
export async function loadFile(
    target: FileTarget,
    signal?: AbortSignal,
    onStart?: (start: ShownFile) => void,
    attempts = 3,
): Promise<string | null> {
    const { sessionId, absolutePath } = target;
    const store = (text: string | null, diff: string | null) =>
        storage.getState().applyFileCache(sessionId, absolutePath, text ?? '', diff, text === null);
    if (hasBinaryExtension(absolutePath)) {
        store(null, null);
        return null;
    }
    const file = { sessionId, path: absolutePath };
    const [diff, version] = await Promise.all([fetchDiff(target), askFileVersion(file)]);
    if (signal?.aborted) return null;

    const long = version && version.bytes > MOST_AT_ONCE ? version : null;
    const held = cachedFile(target);
    const isHeld = long?.checksum && held && checksums.get(held) === long.checksum;
    const showStart = onStart && ((content: string) => onStart({ content, diff, isBinary: false }));
    let fetched: FetchedFile;
    if (isHeld) fetched = { kind: 'read', text: held.isBinary ? null : held.content };
    else if (long) fetched = await readLongFile(file, long, showStart, signal);
    else fetched = await readAtOnce(file, showStart);
    if (signal?.aborted) return null;

    if (fetched.kind === 'failed') return fetched.error;
    if (fetched.kind === 'changed') {
        return attempts > 1 ? loadFile(target, signal, onStart, attempts - 1) : t('files.failedToRead');
    }
    store(fetched.text, diff);
    const stored = cachedFile(target);
    if (long && stored) checksums.set(stored, long.checksum);
    return null;
}
