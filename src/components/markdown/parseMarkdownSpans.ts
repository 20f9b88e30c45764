import { fileReference } from './fileReference';
import { linkReader } from './linkReader';
import type { MarkdownSpan, MarkdownStyle } from './markdownTypes';
import { isHttpMarkdownLink, pushTextWithAutoLinks } from './webLinks';

const MARKERS = /\*+|`+|\[/g;
/** Stars in a piece of code close nothing. */
const CODE_OR_STARS = /`[^`]*`|\*+/g;

/**
 * Agents write far more stars in paths, patterns and products than around words: "build/*", "*.log", "2*3", "a*b*(1 + c)".
 * A star right behind a word opens a text only in scripts that put no blanks between words, as in "API*必须*".
 */
function opensItalic(text: string, star: number): boolean {
    const before = text.charAt(star - 1);
    const after = text.slice(star + 1, star + 3);
    if (!/^[\p{L}\p{Nd}\p{So}("'`]/u.test(after) || /[\\/\p{Nd}]/u.test(before)) return false;
    return /^\p{Lo}/u.test(after) || !/[\p{Lu}\p{Ll}²³)\]}`]/u.test(before);
}

/** None of the stars in "2 * 3", "2*3" and "/*.ts" closes a text. */
const closesItalic = (text: string, star: number): boolean =>
    /[^\s\\/]/.test(text.charAt(star - 1)) && !/[A-Za-z\d]/.test(text.charAt(star + 1));

/** Between a blank and a word or a path stars open a text. Some agents do put a blank before those that close it. */
const closesBold = (text: string, stars: number): boolean => !/^\s\*+[\w/]/.test(text.slice(stars - 1, stars + 3));

/**
 * Stars between blanks, as in "2 ** 10", or behind a word, as in "sk-12**, sk-34**" and "19 €** a month". At the end of a
 * line they may close a text that was broken into lines.
 */
const NO_OPENING = /^.\*\*(?:[.,;:!?)]?\s|[，。、；：！？）])/;

/**
 * Two stars also stand for powers, as in "x**2", and for folders, as in "src/**", or in "**" before "/*.ts". A bold
 * command begins with a slash too, but it has closing stars.
 */
function opensBold(text: string, stars: number): boolean {
    const from = stars + 2;
    if (NO_OPENING.test(text.slice(stars - 1, from + 2))) return false;
    if (/^\w\*\*\d/.test(text.slice(stars - 1, from + 1))) return false;
    if (text.charAt(stars - 1) === '/') return /^[\p{L}\p{Nd}]/u.test(text.slice(from, from + 2));
    if (text.charAt(from) !== '/') return true;
    const closing = text.indexOf('*', from);
    return closing > 0 && text.startsWith('**', closing) && text.charAt(closing + 2) !== '/';
}

/**
 * Four stars and more hide a secret. So do three that no word follows, as in "the token is ***.", or that stand within
 * one, as in "sk-***1234".
 */
function opensStyled(text: string, start: number, stars: number): boolean {
    if (stars === 1) return opensItalic(text, start);
    if (stars === 2) return opensBold(text, start);
    const opensText = stars === 3 && /^[\p{L}\p{Nd}\p{So}`]/u.test(text.slice(start + 3, start + 5));
    return opensText && !/[\w=/-]/.test(text.charAt(start - 1));
}

/**
 * Whether stars that nothing closes open a text that is still being written. Mostly they belong to a name in a program,
 * as in "*args and **kwargs are passed on" or "f(**Options)", to a path, or three of them to a secret, as in "***1234".
 * Bold words mostly begin with a capital.
 */
function opensUnclosed(text: string, start: number, stars: number): boolean {
    const word = text.slice(start + stars, start + stars + 80);
    if (stars === 1 || /^\.?(?:[a-z_]|\w+[),;=\]])/.test(word)) return false;
    return stars === 2 || !(/^\w*\d/.test(word) || /\p{L}/u.test(text.charAt(start - 1)));
}

/** Finds the stars that close a text, or -1. Once there are none left it does not search again. */
function closingStars(text: string): (marker: string, from: number) => number {
    const missing = new Set<string>();
    return (marker, from) => {
        const runs = new RegExp(CODE_OR_STARS);
        runs.lastIndex = missing.has(marker) ? text.length : from;
        for (let run = runs.exec(text); run; run = runs.exec(text)) {
            const stars = run[0].startsWith('*') ? run[0].length : 0;
            // Of three stars the first one closes an italic text within the bold one.
            if (marker === '**' && stars > 1 && closesBold(text, run.index)) return run.index + (stars === 3 ? 1 : 0);
            if (marker === '*' && stars === 1 && closesItalic(text, run.index)) return run.index;
        }
        missing.add(marker);
        return -1;
    };
}

/** The spans of a text that stands in bold or italic text, in both, or in neither. */
function parseWithin(around: MarkdownStyle[], text: string, plain: boolean, inLabel: boolean): MarkdownSpan[] {
    const spans: MarkdownSpan[] = [];
    const styles = plain ? [] : around;
    const readLink = linkReader(text, inLabel);
    const findClosing = closingStars(text);
    const markers = new RegExp(MARKERS);
    let taken = 0;
    const take = (start: number, inner: MarkdownSpan[], end: number) => {
        pushTextWithAutoLinks(spans, text.slice(taken, start), styles);
        for (const span of inner) spans.push(span);
        taken = end;
        markers.lastIndex = end;
    };
    for (let match = markers.exec(text); match; match = markers.exec(text)) {
        const marker = match[0].startsWith('*') ? match[0].slice(0, 2) : match[0];
        const start = match.index;
        const from = start + marker.length;
        if (marker === '[') {
            const link = readLink(start);
            if (!link) continue;
            const { url } = link;
            const label = parseWithin(around, link.label, plain, true);
            const mayBeFile = label.length === 1 && !isHttpMarkdownLink(url);
            const inner = label.map(({ styles, text }) => ({
                styles,
                text: mayBeFile ? fileReference(text, url) : text,
                url,
            }));
            take(start, inner, link.end);
        } else if (marker.startsWith('`')) {
            const closing = text.indexOf(marker, from);
            const end = closing < 0 ? text.length : closing;
            const code = text.slice(from, end);
            // Code that holds a backtick stands between two of them, and blanks set it apart.
            const written = marker.length > 1 && code.trim() ? code.trim() : code;
            take(start, [{ styles: [...styles, 'code'], text: written, url: null }], end + marker.length);
        } else if (opensStyled(text, start, match[0].length)) {
            const style = marker === '*' ? 'italic' : 'bold';
            if (around.includes(style)) continue;
            const closing = findClosing(marker, from);
            if (closing < 0 && !opensUnclosed(text, start, match[0].length)) continue;
            const end = closing < 0 ? text.length : closing;
            take(start, parseWithin([...around, style], text.slice(from, end), plain, inLabel), end + marker.length);
        }
    }
    pushTextWithAutoLinks(spans, text.slice(taken), styles);
    return spans;
}

/**
 * The spans of one line or table cell. Bold text that is not closed reaches to the end, and so does code, so that a line
 * which is still being written already shows in its style. In `plain` text, as in headings, bold and italic lose their
 * markers without getting a style.
 */
export const parseMarkdownSpans = (text: string, plain: boolean): MarkdownSpan[] => parseWithin([], text, plain, false);
