const LONG = 100_000;
/** On either side of the long string. More would make the walk over the rest cost what is saved. */
const MOST_AROUND = 1_000;
/** A JSON without escapes cannot hold it. */
const STAND_IN = '\u0000';

/**
 * `JSON.parse`, for texts that may be little more than one long string, such as a file in base64. That string is cut out
 * as it stands, where the parser would copy it letter by letter. So a raw control character in it is let through.
 */
export function parseLongJson(text: string): unknown {
    const long = text.length > LONG && !text.includes('\\') ? findLongValue(text) : null;
    if (!long) return JSON.parse(text);
    const { start, end } = long;
    const short = `${text.slice(0, start)}\\u0000${text.slice(end)}`;
    return JSON.parse(short, (_, value) => (value === STAND_IN ? text.slice(start, end) : value));
}

/** Without escapes, quotes simply come in pairs. */
function findLongValue(text: string): { start: number; end: number } | null {
    for (let start = text.indexOf('"') + 1; start > 0 && start < MOST_AROUND; ) {
        const end = text.indexOf('"', start);
        if (end < 0) return null;
        if (text.length - end < MOST_AROUND) return /^"\s*:/.test(text.slice(end)) ? null : { start, end };
        start = text.indexOf('"', end + 1) + 1;
    }
    return null;
}
