/*
 * Pins key derivation and envelope layouts to fixed values. A round trip would still pass if
 * sealing and opening changed together, but these constants would not match. The first part
 * derives keys and unwraps a data key through `Encryption`, the second opens one ready-made
 * envelope with each of the two encryptors.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { sodium } from '@/platform/cryptography/sodium';
import { decodeBase64, encodeBase64 } from './base64';
import { Encryption } from './encryption';
import { AES256Encryption, SecretBoxEncryption } from './encryptor';
import { encodeHex } from './hex';

/**
 * What is stored on relays and computers was sealed with exactly these keys and layouts. When one of these fails, the
 * code is wrong: a changed expectation would leave every existing record unreadable.
 */
const secret = Uint8Array.from({ length: 32 }, (_, index) => index);
const dataKey = new Uint8Array(32).fill(7);

describe('keys of the account whose secret is 00 01 02 … 1f', () => {
    let encryption: Encryption;
    beforeAll(async () => {
        encryption = await Encryption.create(secret);
    });

    it('derives every key as it always has', async () => {
        // Compared as one object, so a failure shows at once which of the keys differ and which
        // still match.
        expect({
            content: encodeBase64(encryption.contentDataKey),
            anonymous: encryption.anonID,
            masterBlob: encodeHex(encryption.masterBlobKey),
            recordBlob: encodeHex(await encryption.getProjectBlobKey(dataKey)),
            signIn: encodeBase64(sodium.signKeyPairFromSeed(secret).publicKey),
        }).toEqual({
            content: 'EPfNKI5+pY+N5hVVXVbr0fHzKKNbQZVu84SrnVCO+mI=',
            anonymous: 'a40373bbdcd32f4f',
            masterBlob: '461255ff613356c8937acb4a9b02a41eb75d1cb26255161dc217e5ac5b2a2f8c',
            recordBlob: 'a0272a8a4bd0fa87205dc185bc953c44c54eaf57a6023d31f705a398aee1dc61',
            signIn: 'A6EHv/POEL4dcN0Y50vAmWfk1jCbpQ1fHdyGZBJVMbg=',
        });
    });

    it('opens a data key that was wrapped long ago', async () => {
        const wrapped =
            'AIXN/R9ywy9sYGpqRk0gmj1fz3rksVf35Lv4tka5sHhe+B/FjHBchHEDTniPiNf4Bj6mTsyufmETQ3MULtRanlzzhHHcrCPTDGUzqODXrp0i3sBQyA/ITzwn3R8Ham2bk3qfAyKSoVeu';
        expect(await encryption.decryptEncryptionKey(wrapped)).toEqual(dataKey);
    });
});

// Only opening can be pinned like this: sealing the same value twice gives different envelopes, so
// its output cannot be compared with a constant.
it.each([
    ['data-key', new AES256Encryption(secret), 'AAABAgMEBQYHCAkKCzwguXDn37Zp+CTqBagXHF7/aokWpZ02Ipfuow=='],
    [
        'account',
        new SecretBoxEncryption(secret),
        'AAECAwQFBgcICQoLDA0ODxAREhMUFRYXDJPcBbdPhULtQO5/5jaW9iXdVyTl8NZizlny',
    ],
])('opens a %s envelope from another implementation', async (_, encryptor, envelope) => {
    // The `beforeAll` above belongs to its own `describe`, so this test waits for itself and also
    // works when run alone.
    await sodium.ready;
    expect(await encryptor.decrypt([decodeBase64(envelope)])).toEqual([{ ok: true }]);
});
