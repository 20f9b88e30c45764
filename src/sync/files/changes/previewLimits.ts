/** The limit for each side of a file. */
export const MAX_GIT_PREVIEW_BYTES = 524_288;
/** The limit for both sides together. */
export const MAX_GIT_PREVIEW_LINES = 20_000;

export const TOO_LARGE = 'This file is too large to preview on the phone.';
export const TOO_MANY_LINES = 'This file has too many lines to preview here.';

export function isBase64(letters: string): boolean {
    const rest = letters.length % 4;
    return /^[A-Za-z0-9+/]*={0,2}$/.test(letters) && rest !== 1 && (rest === 0 || !letters.endsWith('='));
}

/** Returns the size without decoding the text. Null for a text that is not base64. */
export function inspectBase64(text: string): { padded: string; bytes: number } | null {
    const letters = text.replace(/\s+/g, '');
    if (!isBase64(letters)) return null;
    const padded = letters.padEnd(Math.ceil(letters.length / 4) * 4, '=');
    const padding = padded.endsWith('==') ? 2 : padded.endsWith('=') ? 1 : 0;
    return { padded, bytes: (padded.length / 4) * 3 - padding };
}

/** Null beyond the limit. A line break at the very end of the text does not begin another line. */
export function countTextLinesWithin(text: string, limit: number): number | null {
    let count = 0;
    for (let start = 0; start < text.length; start = text.indexOf('\n', start) + 1 || text.length) {
        if (++count > limit) return null;
    }
    return count;
}

export function hasTooManyTextLines(oldText: string, newText: string): boolean {
    const oldLines = countTextLinesWithin(oldText, MAX_GIT_PREVIEW_LINES);
    return oldLines === null || countTextLinesWithin(newText, MAX_GIT_PREVIEW_LINES - oldLines) === null;
}
