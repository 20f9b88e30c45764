/** Words that hold none of the search's operators. It cuts longer ones into parts that match each by itself. */
const PLAIN_WORD = /^[\w./-]{1,32}$/;

/**
 * Tells, many times quicker than the fuzzy search, that a text in small letters cannot match a query. It lets through
 * all that could, so it changes no result.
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

    // Of one piece more than there may be mistakes, one is whole.
    const cut = (index: number) => Math.floor((index * length) / (mistakes + 1));
    const pieces = Array.from({ length: mistakes + 1 }, (_, index) => word.slice(cut(index), cut(index + 1)));
    // And a mistake breaks no more than two pairs of neighbouring letters.
    const pairs = Array.from({ length: length - 1 }, (_, index) => word.slice(index, index + 2));

    return (text) => {
        if (!pieces.some((piece) => text.includes(piece))) return false;
        let broken = 0;
        return pairs.every((pair) => text.includes(pair) || ++broken <= 2 * mistakes);
    };
}
