import {
    DRIVE_ROOT,
    normalizePath,
    parseLineAndColumn,
    resolvePathAndPlace,
    type SessionFileLink,
} from './sessionFileLinks';

interface FileLinkOptions {
    /** The visible text of the link, if `text` is only its target. */
    label?: string | null;
    sessionRoot?: string | null;
    /** The text is part of a sentence. It only becomes a link if it clearly names a file. */
    bareText?: boolean;
}

interface SessionFileTextSegment {
    text: string;
    link: SessionFileLink | null;
}

const BARE_NAMES = new Set(['README', 'LICENSE', 'Makefile', 'Dockerfile']);
const APP_ADDRESSES = ['/session/', '/text-selection', '/settings', '/auth'];
const SCHEME = /^[a-z][a-z\d+.-]*:/i;
const SEPARATOR = /[/\\]/;
const OPENING = '([{<"\'`';
const CLOSING = ')]}>"\'`,;!?';

export function hasFileLikeEnding(path: string): boolean {
    const name = normalizePath(path).split('/').at(-1) ?? '';
    if (name.startsWith('.')) return name.length > 1;
    return BARE_NAMES.has(name) || /\.(?!\d+$)[\w-]{1,16}$/.test(name);
}

function looksLikePath(path: string): boolean {
    if (path.startsWith('/')) return !APP_ADDRESSES.some((address) => path.startsWith(address));
    return SEPARATOR.test(path) || (!/\s/.test(path) && /.\.(?!\d+$)[^.]+$/.test(path));
}

export function parseSessionFileLink(text: string, options: FileLinkOptions = {}): SessionFileLink | null {
    const trimmed = text.trim();
    if (!trimmed || (SCHEME.test(trimmed) && !DRIVE_ROOT.test(trimmed))) return null;
    const { path, line, column } = parseLineAndColumn(trimmed);
    const label = parseLineAndColumn(options.label ?? '');
    if (!looksLikePath(path) && !looksLikePath(label.path)) return null;
    if (options.bareText && line === null && !hasFileLikeEnding(path)) return null;
    return resolvePathAndPlace({ path, line: line ?? label.line, column: column ?? label.column }, options.sessionRoot);
}

/** The start and end of a stretch of text without the brackets and punctuation around it. */
function coreOf(text: string, from: number, to: number): [start: number, end: number] {
    let [start, end] = [from, to];
    while (start < end && OPENING.includes(text.charAt(start))) start++;
    while (start < end && CLOSING.includes(text.charAt(end - 1))) end--;
    return [start, end];
}

/**
 * Splits a text into segments, which together are the whole text again. The longest possible link is taken, so that a
 * path may contain blanks.
 */
export function splitSessionFileText(text: string, sessionRoot: string | null): SessionFileTextSegment[] {
    const words = [...text.matchAll(/\S+/g)].map(({ 0: word, index }) => ({ from: index, to: index + word.length }));
    const segments: SessionFileTextSegment[] = [];
    let done = 0;
    const addPlainUpTo = (end: number) => {
        if (end > done) segments.push({ text: text.slice(done, end), link: null });
    };
    for (const [first, { from, to }] of words.entries()) {
        if (from < done || !SEPARATOR.test(text.slice(from, to))) continue;
        for (const last of words.slice(first).reverse()) {
            const [start, end] = coreOf(text, from, last.to);
            const link = parseSessionFileLink(text.slice(start, end), { sessionRoot, bareText: true });
            if (!link) continue;
            addPlainUpTo(start);
            segments.push({ text: text.slice(start, end), link });
            done = end;
            break;
        }
    }
    addPlainUpTo(text.length);
    return segments;
}
