import { decodeGitPath } from '@/utils/git/gitPath';

/** A path without its quotes and without the date behind it. A tab within a name is always written as "\t". */
export function plainPath(written: string): string {
    return decodeGitPath(written.trim().split('\t', 1)[0] ?? '');
}

/** The path of a header that tells the two sides apart by "a/" and "b/". */
export function cleanPath(written: string): string {
    return plainPath(written).replace(/^[ab]\//, '');
}

/**
 * The two paths behind "diff --git ". Names may hold blanks: one file named twice parts in the middle. Of a renamed
 * one this is a guess, which the lines that follow put right.
 */
export function splitGitPaths(written: string): { oldPath: string; path: string } | null {
    const both = written.trimEnd();
    const partAt = (blank: number) => ({
        oldPath: cleanPath(both.slice(0, blank)),
        path: cleanPath(both.slice(blank + 1)),
    });
    const middle = (both.length - 1) / 2;
    const halves = both[middle] === ' ' ? partAt(middle) : null;
    if (halves && halves.oldPath === halves.path) return halves;
    const lastBlank = both.lastIndexOf(' ');
    return lastBlank > 0 ? partAt(lastBlank) : null;
}
