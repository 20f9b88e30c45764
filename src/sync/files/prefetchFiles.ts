import { sessionBash } from '../ops/sessionFiles';
import { metadataOf } from '../ops/sessionMetadata';
import { storage } from '../storage/storage';
import { buildPrintWithinCommand, buildReadShortCommand } from './changes/gitCommands';
import { inspectBase64 } from './changes/previewLimits';
import { hasBinaryExtension } from './fileKinds';
import { cachedFile, type FileTarget, fileDiffCommand, resolveFileTarget } from './loadFile';
import { readFileText } from './readFileText';
import { spellListedPath } from './sessionFileLinks';

const WORKERS = 2;
const TIMEOUT_MS = 5_000;
/** The limit for a file's text, and for its diff. Longer ones are fetched only when the file is opened. */
const MOST_BYTES = 131_072;
const MOST_AHEAD = 2 * 1024 * 1024;

/** The files that are being loaded. Who leaves the list and comes back does not ask for them twice. */
const loading = new Set<string>();

/** Caches a file with its diff, unless one of them is too long. Returns the number of characters that were fetched. */
async function loadAhead(target: FileTarget): Promise<number> {
    const { sessionId, absolutePath, inGit } = target;
    if (!inGit) return 0;
    const ask = (command: string) => sessionBash(sessionId, { command, cwd: inGit.cwd, timeout: TIMEOUT_MS });
    const [diff, start] = await Promise.all([
        ask(buildPrintWithinCommand(fileDiffCommand(inGit.path), MOST_BYTES)),
        ask(buildReadShortCommand(absolutePath, MOST_BYTES)),
    ]);
    if (!diff.success || !start.success) return 0;
    const letters = diff.stdout.length + start.stdout.length;
    const file = inspectBase64(start.stdout);
    if (!file || Math.max(file.bytes, diff.stdout.length) > MOST_BYTES) return letters;
    const text = await readFileText(file.padded);
    const patch = diff.stdout.trim() ? diff.stdout : null;
    // If the user has opened the file meanwhile, the cache may hold a newer text.
    if (cachedFile(target)) return letters;
    storage.getState().applyFileCache(sessionId, absolutePath, text ?? '', patch, text === null);
    return letters;
}

/**
 * Loads the files in sight in the background, so that they open at once. After the signal, running loads end but no new
 * ones begin.
 */
export async function prefetchFiles(sessionId: string, paths: readonly string[], signal: AbortSignal): Promise<void> {
    const folder = metadataOf(sessionId)?.path;
    if (!folder) return;
    const queue = new Set(paths.filter((path) => !hasBinaryExtension(path))).values();
    let letters = 0;
    const work = async () => {
        for (let next = queue.next(); !next.done && !signal.aborted; next = queue.next()) {
            if (letters + WORKERS * 2 * MOST_BYTES > MOST_AHEAD) return;
            const target = resolveFileTarget(sessionId, spellListedPath(next.value), folder);
            const key = `${sessionId}:${target.absolutePath}`;
            if (cachedFile(target) || loading.has(key)) continue;
            loading.add(key);
            const fetched = await loadAhead(target).catch(() => 0);
            loading.delete(key);
            // `letters += await …` would read the sum before the wait, and lose what the other worker adds meanwhile.
            letters += fetched;
        }
    };
    await Promise.all(Array.from({ length: WORKERS }, work));
}
