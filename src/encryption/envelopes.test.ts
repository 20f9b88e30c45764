/*
 * Seals and opens real envelopes: those of the two JSON encryptors, blobs, files and boxes. The
 * keys are random in each run, so the tests look at round trips, lengths and refusals and not at
 * fixed bytes. An envelope that does not open is expected to give null, not an exception. `sodium`
 * has to be ready first, which `beforeAll` waits for.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { importAesGcmKey } from '@/platform/cryptography/aesGcm';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import { decryptBlob, encryptBlob, encryptFile } from './blob';
import { AES256Encryption, SecretBoxEncryption } from './encryptor';
import { decryptBox, encryptBox } from './libsodium';
import { encodeUTF8 } from './text';

beforeAll(() => sodium.ready);

const key = random.bytes(32);
const otherKey = random.bytes(32);

/**
 * Flips the lowest bit of one byte. `slice` copies, so the envelope passed in can still be opened
 * afterwards.
 */
function changed(bytes: Uint8Array, index: number): Uint8Array {
    const copy = bytes.slice();
    copy[index]! ^= 1;
    return copy;
}

describe.each([
    ['account', SecretBoxEncryption],
    ['data-key', AES256Encryption],
])('%s envelopes', (_, Encryptor) => {
    // This runs while the tests are collected, before `beforeAll`. It works because both
    // constructors only store the key.
    const encryptor = new Encryptor(key);

    it('give back every JSON value in order, sealed differently each time', async () => {
        const values = [{ text: 'ä🙂', list: [1, null, false] }, 'text', 0, [], null, 'text'];
        const envelopes = await encryptor.encrypt(values);
        expect(await encryptor.decrypt(envelopes)).toEqual(values);
        // Both hold 'text'. Equal envelopes would show that two values are the same.
        expect(envelopes[1]).not.toEqual(envelopes[5]);
    });

    it('read as null where they do not open, without spoiling their neighbours', async () => {
        const [good] = await encryptor.encrypt(['good']);
        const [foreign] = await new Encryptor(otherKey).encrypt(['foreign']);
        // In turn: another key, a flipped bit at the end, a missing last byte, cuts to 20 bytes
        // and to 1, and nothing at all. In the data-key form a single byte is just the version,
        // and the empty envelope fails already at the version check, as its first byte is
        // undefined.
        const damaged = [
            foreign!,
            changed(good!, good!.length - 1),
            good!.subarray(0, good!.length - 1),
            good!.subarray(0, 20),
            good!.subarray(0, 1),
            new Uint8Array(),
        ];
        // The good envelope at both ends shows that a failure neither rejects the whole list nor
        // shifts positions.
        const opened = await encryptor.decrypt([good!, ...damaged, good!]);
        expect(opened).toEqual(['good', ...damaged.map(() => null), 'good']);
    });
});

it('reads an account envelope that does not hold JSON as null', async () => {
    // Sealed as a blob, since `encrypt` writes only valid JSON. The envelope opens, and it is the
    // parsing that fails.
    expect(await new SecretBoxEncryption(key).decrypt([encryptBlob(encodeUTF8('{"half'), key)])).toEqual([null]);
});

it.each([
    ['a foreign format version', 1, '{"ok":true}', null],
    ['only white space', 0, ' \n\t ', null],
    ['no JSON', 0, '{"half', null],
    ['white space around the JSON', 0, '\n {"ok":true} ', { ok: true }],
])('reads a data-key envelope with %s', async (_, version, text, value) => {
    // Put together by hand, because `encrypt` writes neither another version nor broken JSON.
    const sealed = await (await importAesGcmKey(key)).seal(encodeUTF8(text));
    expect(await new AES256Encryption(key).decrypt([Uint8Array.of(version, ...sealed)])).toEqual([value]);
});

it('opens blobs of any length down to the empty one, and nothing shorter', () => {
    const content = random.bytes(1000);
    expect(decryptBlob(encryptBlob(content, key), key)).toEqual(content);
    const empty = encryptBlob(new Uint8Array(), key);
    // Without content only the envelope's own 40 bytes remain, so 39 cannot be a whole one.
    expect(empty).toHaveLength(40);
    expect(decryptBlob(empty, key)).toEqual(new Uint8Array());
    expect(decryptBlob(empty.subarray(0, 39), key)).toBeNull();
    expect(decryptBlob(empty, otherKey)).toBeNull();
});

it('seals files of any length in steps', async () => {
    const STEP = 512 * 64;
    // The lengths lie on and around 32, 96 and STEP + 32, where a mistake by one byte would show,
    // and the last takes several steps. Opening with `decryptBlob` also proves that files and
    // blobs share one layout.
    for (const length of [0, 1, 31, 32, 33, 95, 96, 97, STEP + 32, STEP + 33, 3 * STEP + 5]) {
        const content = random.bytes(length);
        expect(Buffer.compare(decryptBlob(await encryptFile(content, key), key)!, content), `${length}`).toBe(0);
    }
});

it('opens a box for its recipient alone', () => {
    const recipient = sodium.boxKeyPair();
    const envelope = encryptBox(key, recipient.publicKey);
    // 32 bytes of one-time public key, 24 of nonce, 32 of content and 16 of authentication tag.
    expect(envelope).toHaveLength(104);
    expect(decryptBox(envelope, recipient.privateKey)).toEqual(key);
    expect(decryptBox(envelope, sodium.boxKeyPair().privateKey)).toBeNull();
    // Cuts within the public key (0, 31), within the nonce (40), right after it (56) and within
    // the box (71, 103). At 71 the box has 15 bytes, one less than its tag.
    for (const length of [0, 31, 40, 56, 71, 103]) {
        expect(decryptBox(envelope.subarray(0, length), recipient.privateKey)).toBeNull();
    }
});

it('says why nothing opens on a page to which the browser gives no AES', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    // Keeps the random source but leaves out `subtle`, as browsers do on pages that are neither
    // https nor localhost.
    vi.stubGlobal('crypto', { getRandomValues: crypto.getRandomValues.bind(crypto) });
    try {
        const encryptor = new AES256Encryption(key);
        // Both begin with version byte 0 and so get past the version check. `decrypt` turns the
        // failure into null, so only the log tells the reason, whereas `encrypt` passes the error
        // on.
        expect(await encryptor.decrypt([new Uint8Array(40), new Uint8Array(40)])).toEqual([null, null]);
        await expect(encryptor.encrypt([1])).rejects.toThrow('https or localhost');
        expect(logged).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('https or localhost'));
    } finally {
        // Has to happen even if an expectation fails, or later tests would run without AES.
        vi.unstubAllGlobals();
        logged.mockRestore();
    }
});
