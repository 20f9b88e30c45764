import { partSyllable } from './partSyllable';

/**
 * What somebody has written in a field since its text was sent, before that text or behind it. The sent words are left
 * out, unless they were changed meanwhile: then the whole new text is returned.
 */
export function typedSince(sentText: string, fieldText: string): string {
    const sent = sentText.trim();
    const held = partSyllable(sent, fieldText.trim());
    const shorter = Math.min(sent.length, held.length);
    let start = 0;
    while (start < shorter && sent[start] === held[start]) start++;
    let end = 0;
    while (end < shorter - start && sent.at(-1 - end) === held.at(-1 - end)) end++;
    if (start + end === held.length) return '';
    // Another text may only happen to end with the same letters: "look" does not contain an "ok" that was sent.
    const isWithinWord = end > 0 && /\S/.test(held.at(-1 - end) ?? '');
    if (start + end < sent.length || isWithinWord) return fieldText;
    // A space that was typed last is kept, to separate these words from those that follow.
    const space = end === 0 ? fieldText.slice(fieldText.trimEnd().length) : '';
    return held.slice(start, held.length - end).trim() + space;
}
