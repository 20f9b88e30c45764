import { isWindowsPath } from './windowsPath';

/**
 * Puts the home folder, where it is known, in the place of a leading "~". The rest keeps its separators. Only Windows
 * has a folder behind "~\": elsewhere that is a name.
 */
export function resolveAbsolutePath(path: string, homeDirectory: string | null | undefined): string {
    if (!homeDirectory) return path;
    const isBelowHome = path.startsWith('~/') || (path.startsWith('~\\') && isWindowsPath(homeDirectory));
    if (path !== '~' && !isBelowHome) return path;
    const home = homeDirectory.replace(/[/\\]$/, '');
    if (path === '~') return home;
    const separator = homeDirectory.lastIndexOf('\\') > homeDirectory.lastIndexOf('/') ? '\\' : '/';
    return home + separator + path.slice(2);
}

/**
 * Writes a path in the home directory with "~". A neighbour whose name begins alike keeps its whole path. Behind "~"
 * comes a slash on every computer, also on Windows, because `resolveAbsolutePath` looks for "~/".
 */
export function formatPathRelativeToHome(path: string, home: string | null | undefined): string {
    if (!home) return path;
    const base = home.replace(/[/\\]$/, '');
    if (!path.startsWith(base)) return path;
    const rest = path.slice(base.length);
    if (rest === '') return '~';
    return /^[/\\]/.test(rest) ? `~/${rest.slice(1)}` : path;
}
