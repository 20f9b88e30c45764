import { isWebAddress } from '@/utils/addresses/isWebAddress';
import type { MarkdownSpan, MarkdownStyle } from './markdownTypes';

const BARE_LINK = /https?:\/\/[^\s<]+/g;
/** These end a sentence more often than an address. */
const TRAILING = '),.;:!?>';

export function isHttpMarkdownLink(url: string): boolean {
    return isWebAddress(url.trim());
}

function addressLength(run: string): number {
    // A closing bracket belongs to the text around the address, unless the address opened it, as "http://[::1]" does.
    const trailing = run.includes('[') ? TRAILING : `${TRAILING}]`;
    let length = run.length;
    while (length > 0 && trailing.includes(run.charAt(length - 1))) length--;
    return length;
}

/** Adds a text of one style, with a span of its own for each web address in it. */
export function pushTextWithAutoLinks(spans: MarkdownSpan[], text: string, styles: MarkdownStyle[]): void {
    const push = (piece: string, url: string | null) => {
        if (piece) spans.push({ styles, text: piece, url });
    };
    let end = 0;
    for (const match of text.matchAll(BARE_LINK)) {
        const run = match[0];
        const length = addressLength(run);
        const address = run.slice(0, length);
        push(text.slice(end, match.index), null);
        push(address, address);
        push(run.slice(length), null);
        end = match.index + run.length;
    }
    push(text.slice(end), null);
}
