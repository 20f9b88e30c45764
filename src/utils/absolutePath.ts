/** Puts the home folder, where it is known, in the place of a leading "~". The rest keeps its separators. */
export function resolveAbsolutePath(path: string, homeDirectory: string | null | undefined): string {
    if (!homeDirectory || (path !== '~' && !path.startsWith('~/'))) return path;
    const home = homeDirectory.replace(/[/\\]$/, '');
    if (path === '~') return home;
    const separator = homeDirectory.lastIndexOf('\\') > homeDirectory.lastIndexOf('/') ? '\\' : '/';
    return home + separator + path.slice(2);
}
