const LONG = 100_000;
/** How much text there may be on either side of the long string. Walking over more would cost as much as is saved. */
const MOST_AROUND = 1_000;
/** Takes the place of the long string while the rest is parsed. JSON without escapes cannot hold this character. */
const STAND_IN = '\u0000';

/**
 * `JSON.parse`, for texts that may be little more than one long string, such as a file in base64. The parser would copy
 * that string letter by letter, so it is cut out and put back afterwards. The price: a raw control character in the
 * string is accepted.
 */
export function parseLongJson(text: string): unknown {
    const long = text.length > LONG && !text.includes('\\') ? findLongValue(text) : null;
    if (!long) return JSON.parse(text);
    const { start, end } = long;
    const short = `${text.slice(0, start)}\\u0000${text.slice(end)}`;
    return JSON.parse(short, (_, value) => (value === STAND_IN ? text.slice(start, end) : value));
}

/** Finds the long string by its quotes, which come in pairs because the text has no escapes. */
function findLongValue(text: string): { start: number; end: number } | null {
    for (let start = text.indexOf('"') + 1; start > 0 && start < MOST_AROUND; ) {
        const end = text.indexOf('"', start);
        if (end < 0) return null;
        if (text.length - end < MOST_AROUND) return /^"\s*:/.test(text.slice(end)) ? null : { start, end };
        start = text.indexOf('"', end + 1) + 1;
    }
    return null;
}
