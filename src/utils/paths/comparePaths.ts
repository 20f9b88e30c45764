import { resolveAbsolutePath } from './homePath';
import { folderKey } from './windowsPath';

export const trimPathInput = (path: string | null | undefined): string => path?.trim() ?? '';

/** A root keeps its separator. */
export function trimTrailingPathSeparator(path: string): string {
    if (path === '/' || /^[a-z]:[/\\]?$/i.test(path)) return path;
    let end = path.length;
    while (end > 0 && '/\\'.includes(path.charAt(end - 1))) end--;
    return path.slice(0, end);
}

/** The whole path of a folder, however its beginning and its end were typed. */
export function normalizePathForComparison(
    path: string | null | undefined,
    homeDir: string | null | undefined,
): string | null {
    const typed = trimPathInput(path);
    return typed ? trimTrailingPathSeparator(resolveAbsolutePath(typed, homeDir)) : null;
}

/** The same for all the ways in which a folder may be typed. Empty for none. */
export const typedFolderKey = (path: string | null | undefined, homeDir: string | null | undefined): string =>
    folderKey(normalizePathForComparison(path, homeDir) ?? '');
