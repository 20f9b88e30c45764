import { t } from '@/text/t';
import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { textOrEmpty } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import { kezCanUseShell } from '../agents/kezCapabilities';
import { NOT_REACHED, type ReadFileResult, sessionBash, sessionReadFile } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import type { FileCacheEntry } from '../records';
import { storage } from '../storage/storage';
import { hasBinaryExtension } from './fileKinds';
import {
    type AskedVersion,
    askFileVersion,
    askPrintedVersion,
    type FetchedText,
    MOST_AT_ONCE,
    readLongFile,
    readLongText,
    type TextVersion,
} from './longFile';
import { readFileText } from './readFileText';
import { resolveSessionFilePath } from './sessionFileLinks';

const DIFF_TIMEOUT_MS = 5_000;

export interface FileTarget {
    sessionId: string;
    /** The path by which the file is read and cached. */
    absolutePath: string;
    /** Null if git cannot be asked about the path: for the session's folder itself, and for anything outside it. */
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

/** Prints the changes of a file that are not staged. */
export const fileDiffCommand = (path: string) => gitCommand('diff', `-- ${quoteShellPath(path)}`);

/** The checksums of the long texts in the cache. A text whose checksum is still the same is not fetched again. */
const checksums = new WeakMap<FileCacheEntry, { text?: string; diff?: string }>();

function longOne(asked: AskedVersion | null): TextVersion | null {
    const version = asked?.kind === 'read' ? asked.version : null;
    return version && version.bytes > MOST_AT_ONCE ? version : null;
}

async function fetchDiff(target: FileTarget, asked: AskedVersion | null, signal?: AbortSignal): Promise<FetchedText> {
    if (!target.inGit) return { kind: 'read', text: null };
    if (asked?.kind === 'failed') return asked;
    const { sessionId, inGit } = target;
    const command = fileDiffCommand(inGit.path);
    const long = longOne(asked);
    if (long) {
        const held = cachedFile(target);
        const isHeld = long.checksum && held && checksums.get(held)?.diff === long.checksum;
        if (isHeld) return { kind: 'read', text: held.diff };
        return readLongText({ sessionId, print: command }, long, undefined, signal);
    }
    const answer = await sessionBash(sessionId, { command, cwd: inGit.cwd, timeout: DIFF_TIMEOUT_MS });
    const patch = answer.success ? textOrEmpty(answer.stdout) : '';
    if (patch.trim()) return { kind: 'read', text: patch };
    // Only this answer means that git sees no change.
    const isUnchanged = answer.success && typeof answer.stdout === 'string' && answer.exitCode === 0;
    if (isUnchanged) return { kind: 'read', text: null };
    return { kind: 'failed', error: textOrEmpty(answer.error), exitCode: answer.exitCode };
}

async function decode(answer: ReadFileResult, onStart?: (lines: string) => void): Promise<FetchedText> {
    const { success, content, error } = answer;
    if (success && typeof content === 'string') return { kind: 'read', text: await readFileText(content, onStart) };
    return { kind: 'failed', error: textOrEmpty(error) || t('files.failedToRead') };
}

/**
 * Loads a file and its uncommitted diff into the store's cache. Returns an error message, or null. If only the diff
 * does not arrive, the text is stored all the same. After the signal nothing more is fetched or stored. `onStart` gets
 * the first lines of a long file while the rest is fetched or decoded.
 */
export async function loadFile(
    target: FileTarget,
    signal?: AbortSignal,
    onStart?: (start: ShownFile) => void,
    attempts = 3,
): Promise<string | null> {
    const { sessionId, absolutePath, inGit } = target;
    const store = (text: string | null, diff: string | null) =>
        storage.getState().applyFileCache(sessionId, absolutePath, text ?? '', diff, text === null);
    if (hasBinaryExtension(absolutePath)) {
        store(null, null);
        return null;
    }
    const file = { sessionId, path: absolutePath };
    const [fileAsked, diffAsked] = await Promise.all([
        askFileVersion(file),
        inGit && askPrintedVersion({ sessionId, print: fileDiffCommand(inGit.path) }),
    ]);
    if (signal?.aborted) return null;
    if (fileAsked.kind === 'failed') return fileAsked.error;

    const [long, longDiff] = [longOne(fileAsked), longOne(diffAsked)];
    const [patch, atOnce] = await Promise.all([
        fetchDiff(target, diffAsked, signal),
        long ? null : sessionReadFile(sessionId, absolutePath),
    ]);
    if (signal?.aborted) return null;

    const held = cachedFile(target);
    // If the diff could not be fetched, the known one stays.
    const diff = patch.kind === 'read' ? patch.text : (held?.diff ?? null);
    const isHeld = long?.checksum && held && checksums.get(held)?.text === long.checksum;
    const showStart = onStart && ((content: string) => onStart({ content, diff, isBinary: false }));
    let fetched = patch;
    if (patch.kind !== 'changed') {
        if (isHeld) fetched = { kind: 'read', text: held.isBinary ? null : held.content };
        else if (long) fetched = await readLongFile(file, long, showStart, signal);
        else if (atOnce) fetched = await decode(atOnce, showStart);
    }
    if (signal?.aborted) return null;

    if (fetched.kind === 'failed') return fetched.error;
    if (fetched.kind === 'changed') {
        return attempts > 1 ? loadFile(target, signal, onStart, attempts - 1) : t('files.failedToRead');
    }
    store(fetched.text, diff);
    const stored = cachedFile(target);
    const hasDiff = patch.kind === 'read';
    if (stored) checksums.set(stored, { text: long?.checksum, diff: hasDiff ? longDiff?.checksum : undefined });
    const isDiffMissing = patch.kind === 'failed' && patch.exitCode === NOT_REACHED;
    return isDiffMissing && kezCanUseShell(metadataOf(sessionId)) ? patch.error : null;
}
