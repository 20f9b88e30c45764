/*
 * Turns a diff source, either a patch or a pair of texts, into a document. Source and options are
 * first broken down into strings, because useMemo compares its dependencies by identity, and
 * strings with equal content count as identical. A builder runs again only when one of these
 * strings differs.
 */
import { useMemo } from 'react';
import { buildDiffFromContents, buildDiffFromPatch } from '@/diff/document/buildDiff';
import { type DiffDocument, type DiffOptions, type DiffSource, EMPTY_DIFF_DOCUMENT } from '@/diff/model';

/** The document of a source. Both arguments are compared by value: new objects with equal values build nothing anew. */
export function useDiffDocument(source: DiffSource | null | undefined, options: DiffOptions = {}): DiffDocument {
    const patch = source?.kind === 'patch' ? source.patch : undefined;
    const contents = source?.kind === 'contents' ? source : undefined;
    const path = contents?.path;
    const oldText = contents?.oldText ?? '';
    const newText = contents?.newText ?? '';
    // An option set by the caller wins over the same field of the source. A field that is
    // undefined in both is dropped from the JSON, so the builder sees it as missing.
    const settings = JSON.stringify({
        ...options,
        contextLines: options.contextLines ?? contents?.contextLines,
        ignoreWhitespace: options.ignoreWhitespace ?? contents?.ignoreWhitespace,
        diffBudget: options.diffBudget ?? contents?.diffBudget,
    });
    return useMemo(() => {
        if (patch !== undefined) return buildDiffFromPatch(patch, JSON.parse(settings));
        if (path !== undefined) return buildDiffFromContents(path, oldText, newText, JSON.parse(settings));
        return EMPTY_DIFF_DOCUMENT;
    }, [patch, path, oldText, newText, settings]);
}
