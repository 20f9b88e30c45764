import { SECRET_BYTES } from '@/constants/protocol';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';

/**
 * The account secret in a form for writing down: base32 in groups of five. It is read leniently, because people type it
 * from paper.
 */

const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';
/** Digits that the alphabet lacks stand for the letters that they look like. */
const LOOKALIKES: Record<string, string> = { 0: 'O', 1: 'I', 8: 'B', 9: 'G' };
/** The secret in base64url is shorter than this, its backup text longer, even without dashes. */
const LONGEST_BASE64_TEXT = 50;

/** Takes the secret in base64url, as the credentials hold it. */
export function formatSecretKeyForBackup(secret: string): string {
    const groups = bytesToBase32(decode(secret)).match(/.{1,5}/g) ?? [];
    return groups.join('-');
}

/** Gives the secret in base64url. */
export function parseBackupSecretKey(text: string): string {
    const bytes = base32ToBytes(text);
    if (bytes.length !== SECRET_BYTES) {
        throw new Error(`Invalid key length: expected ${SECRET_BYTES} bytes, got ${bytes.length}`);
    }
    return encodeBase64(bytes, 'base64url');
}

/** Reads a typed secret in either form. One in base64url is kept as it was typed. */
export function normalizeSecretKey(typed: string): string {
    const text = typed.trim();
    const mayBeBase64 = text.length <= LONGEST_BASE64_TEXT && !/\s/.test(text);
    return mayBeBase64 && isSecretInBase64(text) ? text : parseBackupSecretKey(text);
}

export function bytesToBase32(bytes: Uint8Array): string {
    let text = '';
    let gathered = 0;
    let bits = 0;
    for (const byte of bytes) {
        gathered = ((gathered << 8) | byte) & 0xfff;
        bits += 8;
        while (bits >= 5) {
            bits -= 5;
            text += ALPHABET[(gathered >> bits) & 31];
        }
    }
    return bits > 0 ? text + ALPHABET[(gathered << (5 - bits)) & 31] : text;
}

/** Drops what is no letter of the alphabet, and bits at the end that make no whole byte. */
export function base32ToBytes(text: string): Uint8Array {
    const letters = text
        .toUpperCase()
        .replace(/[0189]/g, (digit) => LOOKALIKES[digit]!)
        .replace(/[^A-Z2-7]/g, '');
    if (letters === '') throw new Error('No valid characters found');
    const bytes = new Uint8Array(Math.floor((letters.length * 5) / 8));
    let filled = 0;
    let gathered = 0;
    let bits = 0;
    for (const letter of letters) {
        gathered = ((gathered << 5) | ALPHABET.indexOf(letter)) & 0xfff;
        bits += 5;
        if (bits < 8) continue;
        bits -= 8;
        bytes[filled++] = gathered >> bits;
    }
    return bytes;
}

function decode(secret: string): Uint8Array {
    try {
        return decodeBase64(secret, 'base64url');
    } catch {
        throw new Error('Invalid secret key format');
    }
}

/** Whether it is a whole secret, as the credentials hold it. */
export function isSecretInBase64(text: string): boolean {
    try {
        return decode(text).length === SECRET_BYTES;
    } catch {
        return false;
    }
}
