/*
 * Checks which key each record of an account gets, and what is left after the record is removed.
 * Each test starts with a new account from a random secret, so registrations and cached values do
 * not carry over. Texts sealed by one encryptor are given to another to prove that keys are shared
 * or separate.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { random } from '@/platform/cryptography/random';
import { encodeBase64 } from './base64';
import { Encryption } from './encryption';

let encryption: Encryption;
beforeEach(async () => {
    encryption = await Encryption.create(random.bytes(32));
});
afterEach(() => {
    vi.restoreAllMocks();
});

const dataKey = random.bytes(32);

it('keeps the first registration of a session until it is removed', async () => {
    await encryption.initializeSessions([['s', null]]);
    const legacy = encryption.getSessionEncryption('s')!;
    const sealed = await legacy.encryptRaw({ old: true });
    // This second registration is skipped as a whole: the data key is not stored either, so the
    // session keeps the account secret and the master blob key.
    await encryption.initializeSessions(new Map([['s', dataKey]]));
    expect(encryption.getSessionEncryption('s')).toBe(legacy);
    expect(await encryption.decryptRaw(sealed)).toEqual({ old: true });
    expect(encryption.getSessionDataKey('s')).toBeNull();
    expect(encryption.getSessionBlobKey('s')).toEqual(encryption.masterBlobKey);

    encryption.removeSessionEncryption('s');
    expect(encryption.getSessionEncryption('s')).toBeNull();
    expect(encryption.getSessionBlobKey('s')).toBeNull();
    await encryption.initializeSessions([['s', dataKey]]);
    // The session now has its own key, so a text sealed under the account secret no longer opens.
    expect(await encryption.getSessionEncryption('s')!.decryptRaw(sealed)).toBeNull();
    expect(encryption.getSessionDataKey('s')).toEqual(dataKey);
    expect(encryption.getSessionBlobKey('s')).toEqual(await encryption.getProjectBlobKey(dataKey));
    expect(encryption.getSessionBlobKey('s')).not.toEqual(encryption.masterBlobKey);
});

it('forgets what it had opened of a removed session', async () => {
    await encryption.initializeSessions([['s', dataKey]]);
    const session = encryption.getSessionEncryption('s')!;
    // Decrypting is what fills the cache; the count of 1 below makes sure that there is something
    // to forget.
    await session.decryptMetadata(1, await session.encryptMetadata({ path: '/', host: 'h' }));
    expect(encryption.cache.getStats().metadata).toBe(1);
    encryption.removeSessionEncryption('s');
    expect(encryption.cache.getStats().metadata).toBe(0);
});

it('gives a computer its own key, and the account secret where it has none', async () => {
    await encryption.initializeMachines([
        ['own', dataKey],
        ['legacy', null],
    ]);
    const sealed = await encryption.getMachineEncryption('legacy')!.encryptRaw(1);
    // Without a data key the computer shares the account's encryptor, so the account can open what
    // the computer sealed.
    expect(await encryption.decryptRaw(sealed)).toBe(1);
    expect(await encryption.getMachineEncryption('own')!.decryptRaw(sealed)).toBeNull();
    encryption.removeMachineEncryption('own');
    expect(encryption.getMachineEncryption('own')).toBeNull();
});

it('unwraps the data keys of this account, and logs only what is not base64', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const wrapped = await encryption.encryptEncryptionKey(dataKey);
    // One version byte, the 32 bytes of the data key and 72 bytes that the box envelope adds.
    expect(wrapped).toHaveLength(105);
    expect(await encryption.decryptEncryptionKey(encodeBase64(wrapped))).toEqual(dataKey);

    const stranger = await Encryption.create(random.bytes(32));
    expect(await stranger.decryptEncryptionKey(encodeBase64(wrapped))).toBeNull();
    // In turn: a wrong version byte, an envelope cut short, and no bytes at all, where the missing
    // version byte is undefined and so not 0. All three are valid base64 and end in null without a
    // log entry.
    for (const damaged of [Uint8Array.of(1, ...wrapped.subarray(1)), wrapped.subarray(0, 50), new Uint8Array()]) {
        expect(await encryption.decryptEncryptionKey(encodeBase64(damaged))).toBeNull();
    }
    expect(logged).not.toHaveBeenCalled();
    expect(await encryption.decryptEncryptionKey('not base64!')).toBeNull();
    expect(logged).toHaveBeenCalledExactlyOnceWith('decryptEncryptionKey failed:', expect.any(Error));
});

it('reads account values that count as false, and unreadable ones, as null', async () => {
    expect(await encryption.decryptRaw(await encryption.encryptRaw({ schemaVersion: 2 }))).toEqual({
        schemaVersion: 2,
    });
    // The sealed `false` opens correctly and becomes null only afterwards. `AAAA` is valid base64
    // but holds just three bytes, too few for a sealed text.
    for (const text of [await encryption.encryptRaw(false), '', 'not base64!', 'AAAA']) {
        expect(await encryption.decryptRaw(text)).toBeNull();
    }
});
