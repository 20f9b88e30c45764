import { usualSpelling } from '@/utils/paths/windowsPath';

/** A path from any source, resolved against the folder in which a session works. */
export interface SessionFileLink {
    /** As it was written: tidied up, but not resolved. */
    path: string;
    absolutePath: string;
    /** "." for the session's folder itself, null outside it. */
    relativePath: string | null;
    withinSessionRoot: boolean;
    line: number | null;
    column: number | null;
}

type PathAndPlace = Pick<SessionFileLink, 'path' | 'line' | 'column'>;
type SessionRoot = string | null | undefined;

export const DRIVE_ROOT = /^[a-z]:[/\\]/i;
const HOME = /^(?:(?:[a-zA-Z]:)?\/Users|\/home)\/[^/]+/;

export function parseLineAndColumn(text: string): PathAndPlace {
    const trimmed = text.trim();
    const place = /:(\d+):(\d+)$/.exec(trimmed) ?? /:(\d+)$/.exec(trimmed);
    if (!place) return { path: trimmed, line: null, column: null };
    return { path: trimmed.slice(0, place.index), line: Number(place[1]), column: place[2] ? Number(place[2]) : null };
}

export const normalizePath = (path: string): string => resolveDots(path.replaceAll('\\', '/'));

function resolveDots(slashed: string): string {
    const root = (DRIVE_ROOT.exec(slashed) ?? /^\//.exec(slashed))?.[0] ?? '';
    const kept: string[] = [];
    for (const segment of slashed.slice(root.length).split('/')) {
        if (segment === '' || segment === '.') continue;
        if (segment !== '..') kept.push(segment);
        else if (kept.length > 0 && kept.at(-1) !== '..') kept.pop();
        else if (!root) kept.push(segment);
    }
    return root + kept.join('/');
}

function withoutFileScheme(path: string): string {
    if (!/^file:\/\//i.test(path)) return path;
    const rest = path.slice('file://'.length);
    const absolute = rest.startsWith('/') ? rest : `/${rest}`;
    try {
        return decodeURIComponent(absolute);
    } catch {
        return absolute;
    }
}

function withHome(path: string, root: string | null): string {
    const home = root !== null && path.startsWith('~/') ? HOME.exec(root)?.[0] : undefined;
    return home ? home + path.slice(1) : path;
}

/** The root of a disk already ends with its separator. */
const prefixOf = (root: string) => (root.endsWith('/') ? root : `${root}/`);

function place(given: PathAndPlace, absolutePath: string, root: string | null): SessionFileLink {
    let relativePath: string | null = null;
    const spelled = usualSpelling(absolutePath);
    if (root !== null && spelled === usualSpelling(root)) relativePath = '.';
    else if (root !== null && spelled.startsWith(usualSpelling(prefixOf(root)))) {
        relativePath = absolutePath.slice(prefixOf(root).length);
    }
    const withinSessionRoot = relativePath !== null;
    return { ...given, absolutePath, relativePath, withinSessionRoot };
}

export function resolvePathAndPlace(given: PathAndPlace, sessionRoot: SessionRoot): SessionFileLink | null {
    const root = sessionRoot ? normalizePath(sessionRoot) : null;
    const path = withHome(withoutFileScheme(given.path), root);
    const isAbsolute = path.startsWith('/') || DRIVE_ROOT.test(path);
    if (path === '' || (!isAbsolute && root === null)) return null;
    const absolutePath = normalizePath(isAbsolute ? path : `${root}/${path}`);
    return place({ ...given, path: normalizePath(given.path) }, absolutePath, root);
}

/** Null for an empty path, and for a relative one without a root. */
export function resolveSessionFilePath(text: string, sessionRoot: SessionRoot): SessionFileLink | null {
    return resolvePathAndPlace(parseLineAndColumn(text), sessionRoot);
}

/**
 * For a name that git has listed: blanks at its ends, a "~" or a ":3" are part of the name. So is a "\", because git
 * separates folders by "/" on Windows too.
 */
export function resolveListedPath(path: string, sessionRoot: SessionRoot): SessionFileLink | null {
    if (!path || !sessionRoot) return null;
    const root = normalizePath(sessionRoot);
    return place({ path, line: null, column: null }, resolveDots(`${root}/${path}`), root);
}

/**
 * Writes a path so that its end is read as part of the file's name, even if it looks like a line number: "log:3" is not
 * line 3 of "log".
 */
export function spellWholePath(path: string): string {
    return parseLineAndColumn(path).path === path ? path : `${path}/.`;
}

/**
 * Writes a name that git has listed so that `resolveSessionFilePath` takes all of it as the name. Nearly every name
 * stays as it is.
 */
export function spellListedPath(path: string): string {
    return parseLineAndColumn(path).path === path && !path.startsWith('~/') ? path : `./${path}/.`;
}
