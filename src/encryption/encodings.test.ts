/*
 * Checks the base64, hex and UTF-8 helpers in both directions, with Node's `Buffer` as the
 * reference for base64. Besides the round trips it fixes how tolerant each reader is and which
 * texts it must refuse.
 */
import { describe, expect, it } from 'vitest';
import { decodeBase64, encodeBase64 } from './base64';
import { decodeHex, encodeHex } from './hex';
import { decodeUTF8, encodeUTF8 } from './text';

/**
 * Gives repeatable bytes that differ with the length: for length 2 they are 62 and 62 + 167 = 229.
 */
const bytesOf = (length: number) => Uint8Array.from({ length }, (_, index) => (index * 167 + length * 31) & 0xff);

describe('base64', () => {
    it('agrees with the reference for every length of the last group, both ways', () => {
        for (let length = 0; length < 70; length++) {
            const bytes = bytesOf(length);
            const reference = Buffer.from(bytes);
            expect(encodeBase64(bytes)).toBe(reference.toString('base64'));
            expect(encodeBase64(bytes, 'base64url')).toBe(reference.toString('base64url'));
            expect(decodeBase64(reference.toString('base64'))).toEqual(bytes);
            expect(decodeBase64(reference.toString('base64url'))).toEqual(bytes);
        }
    });

    it('reads either alphabet whatever variant is named', () => {
        // These bytes fall into the six-bit groups 62, 63, 62, 63, 62 and 48, so the text holds
        // both letters in which the alphabets differ.
        const bytes = Uint8Array.of(0xfb, 0xff, 0xbf, 0xfb);
        for (const text of ['+/+/+w==', '-_-_-w', '-_-_-w==', '+/+/+w', '+/-_-w']) {
            expect(decodeBase64(text)).toEqual(bytes);
            expect(decodeBase64(text, 'base64url')).toEqual(bytes);
        }
    });

    // Besides wrong lengths, padding and letters, this covers leftover bits: `AB` carries 12 bits
    // for one byte, and the last four, 0001, are not zero.
    it.each(['A', 'AAAAA', 'AA=', 'AAA==', 'A===', '=', 'AB=A', 'AA A', 'AAAA\n', 'AAA.', 'ÀAAA', 'AB', 'AAB'])(
        'refuses %j',
        (text) => {
            expect(() => decodeBase64(text)).toThrow();
        },
    );
});

describe('hex', () => {
    it('writes and reads pairs, with colons in the mac form', () => {
        const bytes = Uint8Array.of(0, 10, 255);
        expect(encodeHex(bytes)).toBe('000aff');
        expect(encodeHex(bytes, 'mac')).toBe('00:0a:ff');
        expect(encodeHex(new Uint8Array(), 'mac')).toBe('');
        expect(decodeHex('000AFF')).toEqual(bytes);
        // In the mac form colons are dropped wherever they stand, which leaves `000aff`. Without
        // that form a colon is refused, as the next test shows.
        expect(decodeHex(':0:00a:f:f', 'mac')).toEqual(bytes);
    });

    it.each(['0', '0g', '00:00'])('refuses %j', (text) => {
        expect(() => decodeHex(text)).toThrow();
    });
});

it('gives text back from its UTF-8 bytes, a leading byte order mark included', () => {
    // A `TextDecoder` drops a leading byte order mark unless told otherwise, so this text would
    // come back shorter.
    const text = '\ufeffä 漢 🙂';
    expect(encodeUTF8('ä🙂')).toEqual(Uint8Array.of(0xc3, 0xa4, 0xf0, 0x9f, 0x99, 0x82));
    expect(decodeUTF8(encodeUTF8(text))).toBe(text);
});
