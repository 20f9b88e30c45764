/*
 * Checks that artifact headers and bodies survive sealing and opening, and what comes back for
 * content of the wrong shape, a foreign key or damaged text. `seal` and `artifact` share one data
 * key, so the tests can store values that the typed methods would not accept.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { ArtifactEncryption } from './artifactEncryption';
import { AES256Encryption } from './encryptor';
import { sealText } from './sealedText';

afterEach(() => {
    vi.restoreAllMocks();
});

const dataKey = ArtifactEncryption.generateDataEncryptionKey();
const artifact = new ArtifactEncryption(dataKey);
const seal = (value: unknown) => sealText(new AES256Encryption(dataKey), value);

// A title that is not a string becomes null while the header survives; a value that is no record,
// such as a list, makes the whole header null.
it.each([
    [
        { title: 'T', sessions: ['s'], draft: true },
        { title: 'T', sessions: ['s'], draft: true },
    ],
    [{ title: 'T' }, { title: 'T' }],
    [{ title: 5 }, { title: null }],
    ['text', null],
    [['T'], null],
    [null, null],
])('reads the header %j as %j', async (written, read) => {
    expect(await artifact.decryptHeader(await seal(written))).toEqual(read);
});

it.each([
    [{ body: 'B' }, { body: 'B' }],
    [{ body: null }, { body: null }],
    [{}, { body: null }],
    [7, null],
])('reads the body %j as %j', async (written, read) => {
    expect(await artifact.decryptBody(await seal(written))).toEqual(read);
});

it('leaves absent fields out, and opens under its own key alone', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const header = await artifact.encryptHeader({ title: 'T', draft: undefined });
    expect(await artifact.decryptHeader(header)).toEqual({ title: 'T' });
    const stranger = new ArtifactEncryption(ArtifactEncryption.generateDataEncryptionKey());
    expect(await stranger.decryptHeader(header)).toBeNull();
    // This has to come before the damaged texts, since the spy counts calls over the whole test. A
    // wrong key gives null without a log entry; text that is not base64 throws inside and is
    // logged once by each method.
    expect(logged).not.toHaveBeenCalled();
    expect(await artifact.decryptHeader('not base64!')).toBeNull();
    expect(await artifact.decryptBody('not base64!')).toBeNull();
    expect(logged).toHaveBeenCalledTimes(2);
});
