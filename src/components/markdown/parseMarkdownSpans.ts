import type { MarkdownSpan } from './markdownTypes';
import { pushTextWithAutoLinks } from './webLinks';

const MARKERS = /\*\*?|`|\[/g;

/** Agents write far more stars in paths, patterns and products than around words: "build/*", "*.log", "2*3". */
function opensItalic(text: string, star: number): boolean {
    return /^[\p{L}\p{Nd}]/u.test(text.slice(star + 1, star + 3)) && !/[/\p{Nd}]/u.test(text.charAt(star - 1));
}

/**
 * Two stars also stand for folders, as in "src/**", or in "**" before "/*.ts". A bold command begins with a slash too,
 * but it has closing stars.
 */
function opensBold(text: string, stars: number): boolean {
    const from = stars + 2;
    if (text.charAt(stars - 1) === '/') return /^[\p{L}\p{Nd}]/u.test(text.slice(from, from + 2));
    if (text.charAt(from) !== '/') return true;
    const closing = text.indexOf('*', from);
    return closing > 0 && text.startsWith('**', closing) && text.charAt(closing + 2) !== '/';
}

interface BracketLink {
    label: string;
    /** Null when no target follows the label. */
    url: string | null;
    end: number;
}

/**
 * Returns a function that finds the text up to the next closing character. It does not search once none is left:
 * otherwise a long line of "[" would take for ever.
 */
function closingFinder(text: string, closing: string): (from: number) => string | null {
    const last = text.lastIndexOf(closing);
    return (from) => {
        const end = from < last ? text.indexOf(closing, from) : -1;
        return end > from ? text.slice(from, end) : null;
    };
}

function bracketLinkReader(text: string): (start: number) => BracketLink | null {
    const labelFrom = closingFinder(text, ']');
    const targetFrom = closingFinder(text, ')');
    return (start) => {
        const label = labelFrom(start + 1);
        if (label === null) return null;
        const end = start + label.length + 2;
        const url = text[end] === '(' ? targetFrom(end + 1) : null;
        return { label, url, end: url === null ? end : end + url.length + 2 };
    };
}

/**
 * The spans of one line or table cell. Markers do not nest, and one that is not closed reaches to the end, so that
 * a line which is still being written already shows in its style. In `plain` text, as in headings, bold and italic
 * lose their markers without getting a style.
 */
export function parseMarkdownSpans(text: string, plain: boolean): MarkdownSpan[] {
    const spans: MarkdownSpan[] = [];
    const readLink = bracketLinkReader(text);
    const markers = new RegExp(MARKERS);
    let taken = 0;
    for (let match = markers.exec(text); match; match = markers.exec(text)) {
        const marker = match[0];
        const start = match.index;
        const link = marker === '[' ? readLink(start) : null;
        if (marker === '[' && !link) continue;
        if (marker === '*' && !opensItalic(text, start)) continue;
        if (marker === '**' && !opensBold(text, start)) continue;

        pushTextWithAutoLinks(spans, text.slice(taken, start), []);
        if (link) {
            if (link.url === null) pushTextWithAutoLinks(spans, `[${link.label}]`, []);
            else spans.push({ styles: [], text: link.label, url: link.url });
            taken = link.end;
        } else {
            const from = start + marker.length;
            const closing = text.indexOf(marker, from);
            const content = closing < 0 ? text.slice(from) : text.slice(from, closing);
            if (marker === '`') spans.push({ styles: ['code'], text: content, url: null });
            else pushTextWithAutoLinks(spans, content, plain ? [] : [marker === '**' ? 'bold' : 'italic']);
            taken = closing < 0 ? text.length : closing + marker.length;
        }
        markers.lastIndex = taken;
    }
    pushTextWithAutoLinks(spans, text.slice(taken), []);
    return spans;
}
