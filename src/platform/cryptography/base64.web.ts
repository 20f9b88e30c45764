import type { Base64 } from './base64.types';

const LETTERS = new TextEncoder().encode('ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/');

/**
 * Stands for whatever is no letter of base64. Letters have values below 64, so this bit stays visible when the values
 * of a text are joined by "or".
 */
const NO_LETTER = 0x80;
const VALUES = new Uint8Array(256).fill(NO_LETTER);
LETTERS.forEach((letter, value) => {
    VALUES[letter] = value;
});

function encode(bytes: Uint8Array): string {
    const letters = new Uint8Array(Math.ceil((bytes.length * 4) / 3));
    const whole = bytes.length - (bytes.length % 3);
    let to = 0;
    for (let from = 0; from < whole; from += 3) {
        const group = (bytes[from]! << 16) | (bytes[from + 1]! << 8) | bytes[from + 2]!;
        letters[to++] = LETTERS[group >> 18]!;
        letters[to++] = LETTERS[(group >> 12) & 63]!;
        letters[to++] = LETTERS[(group >> 6) & 63]!;
        letters[to++] = LETTERS[group & 63]!;
    }
    if (whole < bytes.length) {
        const group = (bytes[whole]! << 16) | ((bytes[whole + 1] ?? 0) << 8);
        letters[to++] = LETTERS[group >> 18]!;
        letters[to++] = LETTERS[(group >> 12) & 63]!;
        if (to < letters.length) letters[to] = LETTERS[(group >> 6) & 63]!;
    }
    return new TextDecoder().decode(letters);
}

/** Newer browsers have a decoder of their own, which is many times faster. Returns how many bytes it has written. */
function decodeByBrowser(groups: string, bytes: Uint8Array): number {
    const { setFromBase64 } = bytes as { setFromBase64?: (text: string) => { written: number } };
    if (!setFromBase64) return 0;
    const { written } = setFromBase64.call(bytes, groups);
    // The browser skips white space and padding instead of failing. Then it writes fewer bytes than expected.
    if (written !== (groups.length / 4) * 3) throw new Error('Not base64');
    return written;
}

function decode(text: string): Uint8Array {
    // Read in place: a browser takes longer to turn megabytes of text into bytes than to decode them.
    const valueAt = (at: number) => VALUES[text.charCodeAt(at)] ?? NO_LETTER;
    const rest = text.length % 4;
    const whole = text.length - rest;
    const bytes = new Uint8Array((whole / 4) * 3 + (rest === 0 ? 0 : rest - 1));
    let seen = 0;
    let to = decodeByBrowser(text.slice(0, whole), bytes);
    for (let from = (to / 3) * 4; from < whole; from += 4) {
        const a = valueAt(from);
        const b = valueAt(from + 1);
        const c = valueAt(from + 2);
        const d = valueAt(from + 3);
        seen |= a | b | c | d;
        bytes[to++] = (a << 2) | (b >> 4);
        bytes[to++] = (b << 4) | (c >> 2);
        bytes[to++] = (c << 6) | d;
    }
    if (rest > 0) {
        const a = valueAt(whole);
        const b = rest > 1 ? valueAt(whole + 1) : NO_LETTER;
        const c = rest > 2 ? valueAt(whole + 2) : 0;
        const unused = rest === 2 ? b & 0x0f : c & 0x03;
        seen |= a | b | c | (unused === 0 ? 0 : NO_LETTER);
        bytes[to++] = (a << 2) | (b >> 4);
        if (rest === 3) bytes[to] = (b << 4) | (c >> 2);
    }
    if (seen & NO_LETTER) throw new Error('Not base64');
    return bytes;
}

export const base64: Base64 = { encode, decode };
