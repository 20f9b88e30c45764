import type { Random } from './random.types';

/** The browser hands out at most this many random bytes a call. */
const MOST_PER_CALL = 65_536;

function bytes(length: number): Uint8Array {
    const result = new Uint8Array(length);
    for (let start = 0; start < length; start += MOST_PER_CALL) {
        crypto.getRandomValues(result.subarray(start, start + MOST_PER_CALL));
    }
    return result;
}

/** Made by hand: browsers offer `crypto.randomUUID` on secure pages only. */
function uuid(): string {
    const value = bytes(16);
    value[6] = (value[6]! & 0x0f) | 0x40;
    value[8] = (value[8]! & 0x3f) | 0x80;
    const digits = Array.from(value, (byte) => byte.toString(16).padStart(2, '0')).join('');
    return digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
}

export const random: Random = { bytes, uuid };
