import { partSyllable } from './partSyllable';

/**
 * What somebody has written in a field since its text was sent, wherever they wrote it. Words that were sent are not left
 * over, unless their writer has put them in other words meanwhile: then the new text stands as a whole.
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
    // Another text may end with the same letters: "look" does not hold an "ok" that was sent.
    const isWithinWord = end > 0 && /\S/.test(held.at(-1 - end) ?? '');
    if (start + end < sent.length || isWithinWord) return fieldText;
    // A space that was typed last parts the words from those that follow.
    const space = end === 0 ? fieldText.slice(fieldText.trimEnd().length) : '';
    return held.slice(start, held.length - end).trim() + space;
}
