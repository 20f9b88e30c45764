import { isWebAddress } from '@/utils/addresses/isWebAddress';
import type { MarkdownSpan, MarkdownStyle } from './markdownTypes';

/**
 * Chinese and Japanese put no blank between an address and their punctuation, nor do quotes, JSON's among them, and
 * dashes.
 */
const BARE_LINK = /https?:\/\/[^\s<"„“”«»…—\u3000-\u303f\uff01-\uff65]+/g;
/** Behind a port even their words follow at once, and so do Korean endings: "http://localhost:3000에서". */
const UP_TO_WORDS = /^https?:\/\/[^/:]*:\d[^\p{Lo}]*/u;
/** These end a sentence more often than an address. */
const TRAILING = `),.;:!?>]'’‘›`;

export function isHttpMarkdownLink(url: string): boolean {
    return isWebAddress(url.trim());
}

function addressLength(run: string): number {
    const count = (sign: string) => run.split(sign).length - 1;
    const unopened = (opening: string, closing: string) => Math.max(0, count(closing) - count(opening));
    // A closing bracket belongs to the address if that has opened it, and otherwise to the text around.
    const foreign: Record<string, number> = { ')': unopened('(', ')'), ']': unopened('[', ']') };
    let length = run.length;
    for (; length > 0; length--) {
        const last = run.charAt(length - 1);
        const left = foreign[last];
        if (left === 0 || !TRAILING.includes(last)) break;
        if (left) foreign[last] = left - 1;
    }
    return length;
}

/** The app's typefaces have a thin cross for this one emoji. The sign behind it asks for the red one, as beside "✅". */
const redCross = (text: string): string => text.replace(/❌(?!\uFE0F)/g, '❌\uFE0F');

/** Adds a text of one style, with a span of its own for each web address in it. */
export function pushTextWithAutoLinks(spans: MarkdownSpan[], text: string, styles: MarkdownStyle[]): void {
    const push = (piece: string, url: string | null) => {
        if (piece) spans.push({ styles, text: redCross(piece), url });
    };
    let end = 0;
    for (const match of text.matchAll(BARE_LINK)) {
        const run = UP_TO_WORDS.exec(match[0])?.[0] ?? match[0];
        const length = addressLength(run);
        const address = run.slice(0, length);
        push(text.slice(end, match.index), null);
        push(address, address);
        push(run.slice(length), null);
        end = match.index + run.length;
    }
    push(text.slice(end), null);
}
