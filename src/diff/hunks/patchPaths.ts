import { decodeGitPath } from '@/utils/git/gitPath';

/**
 * A path without its quotes and without the date behind it. A tab in a name is written as "\t", so a real one ends the
 * name.
 */
export function plainPath(written: string): string {
    return decodeGitPath(written.trim().split('\t', 1)[0] ?? '');
}

/** The path of a header that tells the two sides apart by "a/" and "b/". */
export function cleanPath(written: string): string {
    return plainPath(written).replace(/^[ab]\//, '');
}

/**
 * The two paths behind "diff --git ". They may contain blanks, so they are split in the middle, which is right when
 * both are the same. For a renamed file this is a guess, which the next lines of the patch correct.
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
