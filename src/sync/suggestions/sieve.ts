/** Words without search operators. The search splits longer words into parts, each of which matches by itself. */
const PLAIN_WORD = /^[\w./-]{1,32}$/;

/**
 * Creates a quick test whether a text in lower case can match the query at all. It is many times faster than the fuzzy
 * search, and lets through everything that could match, so it changes no result.
 */
export function createSieve(query: string, threshold: number): (text: string) => boolean {
    const words = query.split(' ').filter(Boolean);
    if (!words.every((word) => PLAIN_WORD.test(word))) return () => true;
    const sieves = words.map((word) => wordSieve(word.toLowerCase(), threshold));
    return (text) => sieves.every((passes) => passes(text));
}

function wordSieve(word: string, threshold: number): (text: string) => boolean {
    const { length } = word;
    let mistakes = 0;
    while (mistakes + 1 < length && (mistakes + 1) / length <= threshold) mistakes++;

    // The word is cut into one more piece than there may be mistakes, so at least one piece has none.
    const cut = (index: number) => Math.floor((index * length) / (mistakes + 1));
    const pieces = Array.from({ length: mistakes + 1 }, (_, index) => word.slice(cut(index), cut(index + 1)));
    // A mistake breaks at most two pairs of neighbouring letters.
    const pairs = Array.from({ length: length - 1 }, (_, index) => word.slice(index, index + 2));

    return (text) => {
        if (!pieces.some((piece) => text.includes(piece))) return false;
        let broken = 0;
        return pairs.every((pair) => text.includes(pair) || ++broken <= 2 * mistakes);
    };
}
