import type { MarkdownSpan } from './markdownTypes';

const FIRST_LETTER = /\p{L}/u;
const ARABIC_OR_HEBREW = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;

/** Code and bare addresses are written in Latin letters, whatever the language around them. */
export const isAlwaysFromLeft = ({ text, url, styles }: MarkdownSpan): boolean =>
    styles.includes('code') || (url !== null && text === url);

/** Whether a line is read from right to left: the first letter of its own language decides. */
export function isFromRight(spans: MarkdownSpan[]): boolean {
    for (const span of spans) {
        const letter = isAlwaysFromLeft(span) ? null : FIRST_LETTER.exec(span.text);
        if (letter) return ARABIC_OR_HEBREW.test(letter[0]);
    }
    return false;
}
