/*
 * Builds the diff document for a patch or for two texts, and keeps the last 48 of them. Both ways
 * in resolve the options, make a key and hand buildOnce a function that does the work only when
 * the cache has no match. Parsing or comparing gives raw files, buildFile turns them into rows,
 * and finish adds the totals. A repeated call returns the same object, so callers can compare
 * documents by identity and must not change them.
 */
import { LruCache } from '@/utils/values/lruCache';
import { DiffBudgetExceededError } from '../hunks/hunk';
import { rawFileFromContents } from '../hunks/hunksFromContents';
import { parsePatch } from '../hunks/parsePatch';
import { type DiffDocument, type DiffFile, type DiffOptions, EMPTY_DIFF_DOCUMENT } from '../model';
import { buildFile } from './buildFile';
import { documentKey, resolveOptions } from './options';

/** How long marking the changed words of a whole document may take when the caller gives no budget. */
const EMPHASIS_MS = 200;
const WORTH_TELLING_MS = 4;

/**
 * Two inputs can share a key, so each entry keeps its input to compare: nobody must approve one change while looking at
 * another.
 */
const cache = new LruCache<{ input: string; document: DiffDocument }>(48);

export function clearDiffCache(): void {
    cache.clear();
}

export function buildDiffFromPatch(patch: string, given?: DiffOptions): DiffDocument {
    const options = resolveOptions(given);
    return buildOnce(documentKey('p', patch, options), patch, () => {
        const files = parsePatch(patch);
        // Set after parsing and shared by all files of the patch. Files late in a large patch may
        // therefore come without marked words.
        const deadline = Date.now() + EMPHASIS_MS;
        return files.map((file) => buildFile(file, options, deadline));
    });
}

export function buildDiffFromContents(
    path: string,
    oldText: string,
    newText: string,
    given?: DiffOptions,
): DiffDocument {
    const options = resolveOptions(given);
    const { contextLines, ignoreWhitespace, diffBudget } = options;
    // The separators keep a path "ab" with the text "c" apart from a path "a" with the text "bc".
    const input = `${path}\0${oldText}\0${newText}`;
    return buildOnce(documentKey('c', input, options), input, () => {
        // With a budget, the comparison and the marking of words share one end, which is fixed
        // before the comparison starts. Without one, the marking gets its 200 ms after the
        // comparison is done.
        const budgetEnd = diffBudget && Date.now() + diffBudget.timeoutMs;
        const file = rawFileFromContents(path, oldText, newText, contextLines, ignoreWhitespace, diffBudget);
        return [buildFile(file, options, budgetEnd ?? Date.now() + EMPHASIS_MS)];
    });
}

function buildOnce(key: string, input: string, buildFiles: () => DiffFile[]): DiffDocument {
    const cached = cache.get(key);
    // Only the input is compared here. The options and the kind of source are told apart by the
    // key alone, so an option that changes the result must be part of it.
    if (cached?.input === input) return cached.document;
    const start = performance.now();
    try {
        // Arguments are evaluated from left to right, so the time is read after the files are
        // built.
        const document = finish(buildFiles(), performance.now() - start);
        cache.set(key, { input, document });
        return document;
    } catch (error) {
        // This result is not cached, so the next call tries again, perhaps with a larger budget.
        // Other errors go on to the caller.
        if (!(error instanceof DiffBudgetExceededError)) throw error;
        const buildMs = performance.now() - start;
        return { ...EMPTY_DIFF_DOCUMENT, buildMs, error: 'Diff is too large to render on this device.' };
    }
}

function finish(files: DiffFile[], buildMs: number): DiffDocument {
    const sum = (count: (file: DiffFile) => number) => files.reduce((total, file) => total + count(file), 0);
    if (buildMs > WORTH_TELLING_MS) {
        const paths = files.slice(0, 3).map(({ path }) => path);
        console.log(
            `[perf] diff build ${buildMs.toFixed(1)}ms rows=${sum(({ rows }) => rows.length)} ${paths.join(', ')}`,
        );
    }
    return { files, additions: sum((file) => file.additions), deletions: sum((file) => file.deletions), buildMs };
}
