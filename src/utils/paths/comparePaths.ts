import { resolveAbsolutePath } from './homePath';

export const trimPathInput = (path: string | null | undefined): string => path?.trim() ?? '';

/** A root keeps its separator. */
export function trimTrailingPathSeparator(path: string): string {
    if (path === '/' || /^[a-z]:[/\\]?$/i.test(path)) return path;
    let end = path.length;
    while (end > 0 && '/\\'.includes(path.charAt(end - 1))) end--;
    return path.slice(0, end);
}

/** Brings all the ways in which a folder may be typed into one form. */
export function normalizePathForComparison(
    path: string | null | undefined,
    homeDir: string | null | undefined,
): string | null {
    const typed = trimPathInput(path);
    return typed ? trimTrailingPathSeparator(resolveAbsolutePath(typed, homeDir)) : null;
}
