import { t } from '@/text/t';
import { gitCommand } from '@/utils/git/gitCommand';
import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { ownEntry } from '@/utils/values/ownEntry';
import { kezCanUseShell } from '../agents/kezCapabilities';
import { NOT_REACHED } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import type { FileCacheEntry } from '../records';
import { storage } from '../storage/storage';
import { TOO_LARGE } from './changes/previewLimits';
import { hasBinaryExtension } from './fileKinds';
import { fileText } from './printed/fileText';
import {
    askForText,
    askPrinted,
    type Fetched,
    fetchText,
    MOST_BYTES,
    type PrintedText,
    plainText,
    readAnswer,
} from './printed/printedText';
import { readFileText } from './readFileText';
import { resolveSessionFilePath } from './sessionFileLinks';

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

/** Null for a file without changes. */
function diffText(sessionId: string, path: string): PrintedText<string | null> {
    const print = fileDiffCommand(path);
    return {
        sessionId,
        ask: () => askPrinted(sessionId, print),
        print: () => print,
        mostBytes: MOST_BYTES,
        form: 'text',
        read: async (arrived) => {
            const patch = await plainText(arrived);
            return patch?.trim() ? patch : null;
        },
    };
}

/** `onStart` gets the first lines of a long file while the rest is fetched or decoded. */
const contentText = (sessionId: string, path: string, onStart?: (lines: string) => void): PrintedText<string | null> =>
    fileText(
        { sessionId, path },
        {
            form: 'text',
            read: (arrived) => readFileText(arrived, onStart),
            readStart: async (letters) => {
                const start = await readFileText(letters);
                if (start === null) return { is: null };
                onStart?.(start.slice(0, start.lastIndexOf('\n') + 1) || start);
                return undefined;
            },
        },
    );

/**
 * Loads a file and its uncommitted diff into the store's cache. Returns an error message, or null. If only the diff
 * does not arrive, the text is stored all the same. After the signal nothing more is fetched or stored. `onStart` gets
 * the first lines of a long file while the rest is fetched or decoded.
 */
export async function loadFile(
    target: FileTarget,
    signal?: AbortSignal,
    onStart?: (start: ShownFile) => void,
): Promise<string | null> {
    const { sessionId, absolutePath, inGit } = target;
    const store = (text: string | null, diff: string | null) =>
        storage.getState().applyFileCache(sessionId, absolutePath, text ?? '', diff, text === null);
    if (hasBinaryExtension(absolutePath)) {
        store(null, null);
        return null;
    }
    let diff: string | null = null;
    const content = contentText(
        sessionId,
        absolutePath,
        onStart && ((lines) => onStart({ content: lines, diff, isBinary: false })),
    );
    const noDiff: Fetched<string | null> = { kind: 'read', content: null };
    const [answer, patch] = await Promise.all([
        askForText(content),
        inGit ? fetchText(diffText(sessionId, inGit.path), { signal }) : noDiff,
    ]);
    if (signal?.aborted) return null;
    // If the diff could not be fetched, the known one stays.
    diff = patch.kind === 'read' ? patch.content : (cachedFile(target)?.diff ?? null);
    const text = await readAnswer(content, answer, { signal });
    if (signal?.aborted) return null;
    if (text.kind === 'tooLarge') return TOO_LARGE;
    if (text.kind === 'failed') return text.error || t('files.failedToRead');
    store(text.content, diff);
    const isDiffMissing = patch.kind === 'failed' && patch.exitCode === NOT_REACHED;
    return isDiffMissing && kezCanUseShell(metadataOf(sessionId)) ? patch.error : null;
}
