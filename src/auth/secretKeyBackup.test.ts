/*
 * Checks that a 32-byte secret survives the trip into backup text and back, and that damaged input
 * is refused with a telling message. One secret and its backup text are built when the module
 * loads, and most typed variants derive from that pair.
 */
import { describe, expect, it } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import { formatSecretKeyForBackup, normalizeSecretKey, parseBackupSecretKey } from './secretKeyBackup';

// All bits of the first bytes are set: the text in base64url has "-" and "_", the backup text "7".
const secret = encodeBase64(
    Uint8Array.from({ length: 32 }, (_, index) => 255 - index * 5),
    'base64url',
);
const backup = formatSecretKeyForBackup(secret);

describe('backup text', () => {
    // 32 bytes are 256 bits: 51 letters carry 255 of them and a 52nd the last bit, which makes ten
    // groups of five and one of two.
    it('has groups of five letters of base32, the last of two', () => {
        const bytes = Uint8Array.from({ length: 32 }, (_, index) => index);
        expect(formatSecretKeyForBackup(encodeBase64(bytes, 'base64url'))).toBe(
            'AAAQE-AYEAU-DAOCA-JBIFQ-YDIOB-4IBCE-QTCQK-RMFYY-DENBW-HA5DY-PQ',
        );
        expect(() => formatSecretKeyForBackup('not base64!')).toThrow('Invalid secret key format');
    });

    it.each([
        ['as it is shown', backup],
        ['in lower case', backup.toLowerCase()],
        ['with spaces and line breaks', backup.replaceAll('-', '\n ')],
        ['run together', backup.replaceAll('-', '')],
        ['with quotes and dots around', `"${backup.replaceAll('-', '.')}"…`],
        ['in the form of the credentials', `  ${secret}\n`],
    ])('is read %s', (_, typed) => expect(normalizeSecretKey(typed)).toBe(secret));

    it('takes digits for the letters that they look like', () => {
        // With 52 characters the digits exceed the limit of 50 for base64url, so they are read as
        // backup text.
        const looksAlike = 'OIBG'.repeat(13);
        expect(normalizeSecretKey('0189'.repeat(13))).toBe(parseBackupSecretKey(looksAlike));
    });

    // Without its first group the text has 47 letters, that is 235 bits or 29 whole bytes. Ten
    // letters give 50 bits, so 6 bytes.
    it.each([
        ['a missing group', backup.slice(6), 'Invalid key length: expected 32 bytes, got 29'],
        [
            'a short text that is not the credentials’ form',
            'abcde-fghij',
            'Invalid key length: expected 32 bytes, got 6',
        ],
        ['nothing readable', '?!', 'No valid characters found'],
    ])('is refused for %s', (_, typed, message) => expect(() => normalizeSecretKey(typed)).toThrow(message));
});
