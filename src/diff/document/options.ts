/*
 * Fills in defaults and turns the completed options, together with the input, into a cache key. An
 * option that alters the document must also enter the key, or differing results would share an
 * entry.
 */
import { fnv1a } from '@/utils/strings/fnv1a';
import type { DiffOptions } from '../model';

export function resolveOptions(options: DiffOptions = {}) {
    return {
        contextLines: options.contextLines ?? 3,
        ignoreWhitespace: options.ignoreWhitespace ?? false,
        diffBudget: options.diffBudget ?? undefined,
        syntax: options.syntax ?? false,
        intraline: options.intraline ?? true,
        tabWidth: options.tabWidth ?? 4,
        maxHighlightLines: options.maxHighlightLines ?? 8000,
    };
}

export type ResolvedDiffOptions = ReturnType<typeof resolveOptions>;

/** The key of a document in the cache. The prefix is "p" for a patch, and "c" for two texts. */
export function documentKey(prefix: 'p' | 'c', input: string, options: ResolvedDiffOptions): string {
    const { contextLines, ignoreWhitespace, syntax, intraline, tabWidth, maxHighlightLines, diffBudget } = options;
    // With the defaults, a patch of 10 characters gives "p:3:0:0:1:4:8000:10:" and then its hash:
    // `Number` writes the flags as 0 or 1.
    return [
        prefix,
        ...[contextLines, ignoreWhitespace, syntax, intraline, tabWidth, maxHighlightLines].map(Number),
        ...(diffBudget ? ['budget', diffBudget.timeoutMs, diffBudget.maxEditLength] : []),
        input.length,
        fnv1a(input),
    ].join(':');
}
