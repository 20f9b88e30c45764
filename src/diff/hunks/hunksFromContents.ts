/*
 * Compares two whole texts and folds the result into hunks. The context matters only to the
 * folding, so a kept comparison serves any number of context lines.
 */
import { compareLines } from './compareLines';
import { foldHunks } from './foldHunks';
import type { DiffBudget, DiffHunk, RawDiffFile } from './hunk';

/** Throws `DiffBudgetExceededError` beyond a given budget. */
export function hunksFromContents(
    oldText: string,
    newText: string,
    context: number,
    ignoreWhitespace = false,
    budget?: DiffBudget,
): DiffHunk[] {
    return foldHunks(compareLines(oldText, newText, ignoreWhitespace, budget), context);
}

export function rawFileFromContents(
    path: string,
    oldText: string,
    newText: string,
    context: number,
    ignoreWhitespace = false,
    budget?: DiffBudget,
): RawDiffFile {
    // An empty text counts as a missing file, but two empty texts give "modified" without hunks.
    const kind = !oldText && newText ? 'added' : oldText && !newText ? 'deleted' : 'modified';
    return { path, kind, hunks: hunksFromContents(oldText, newText, context, ignoreWhitespace, budget) };
}
