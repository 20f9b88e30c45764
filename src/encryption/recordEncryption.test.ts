/*
 * Runs session and machine encryption on one shared cache and one real AES encryptor. Its
 * `decrypt` is spied on, so the tests can tell an answer from the cache from one that was
 * decrypted again. `console.error` is silenced and recorded, because sessions and machines differ
 * in what they log. All of this is rebuilt before each test, so nothing cached by one test reaches
 * the next.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import type { ApiMessage } from '@/wire/messages';
import { EncryptionCache } from './encryptionCache';
import { AES256Encryption } from './encryptor';
import { MachineEncryption } from './machineEncryption';
import { SessionEncryption } from './sessionEncryption';

beforeAll(() => sodium.ready);

let cache: EncryptionCache;
let encryptor: AES256Encryption;
let decrypt: MockInstance;
let session: SessionEncryption;
let machine: MachineEncryption;
let logged: MockInstance;

beforeEach(() => {
    cache = new EncryptionCache();
    encryptor = new AES256Encryption(random.bytes(32));
    // The spy still calls the real method. It counts calls and not envelopes, so a whole page
    // opened together counts as one.
    decrypt = vi.spyOn(encryptor, 'decrypt');
    session = new SessionEncryption('s', encryptor, cache);
    machine = new MachineEncryption('m', encryptor, cache);
    logged = vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
    vi.restoreAllMocks();
});

/** Makes envelopes that this session's key cannot decrypt. */
const foreign = () => new SessionEncryption('f', new AES256Encryption(random.bytes(32)), new EncryptionCache());

/**
 * `more` is spread last and can replace any default. `updatedAt` differs from `createdAt`, so a
 * result that mixed them up would not pass.
 */
const stored = (id: string, c: string, more: Partial<ApiMessage> = {}): ApiMessage => ({
    id,
    seq: 1,
    content: { t: 'encrypted', c },
    createdAt: 5,
    updatedAt: 6,
    ...more,
});

describe('messages of a session', () => {
    it('come back in order, opened in one go, and only once', async () => {
        // Only a and f can be read. Between them stand an empty slot, content of another type, an
        // envelope of another key, text that is not base64 and an empty text.
        const page = [
            stored('a', await session.encryptRawRecord({ role: 'user' }), { localId: 'l' }),
            null,
            { ...stored('b', 'plain'), content: { t: 'plain', c: 'plain' } } as unknown as ApiMessage,
            stored('c', await foreign().encryptRawRecord('foreign')),
            stored('d', 'not base64!'),
            stored('e', ''),
            stored('f', await session.encryptRawRecord('last')),
        ];
        // The empty slot stays null, while a message that cannot be read keeps its id, seq and
        // time and loses only its content.
        const expected = [
            { id: 'a', seq: 1, localId: 'l', content: { role: 'user' }, createdAt: 5 },
            null,
            ...['b', 'c', 'd', 'e'].map((id) => ({ id, seq: 1, localId: null, content: null, createdAt: 5 })),
            { id: 'f', seq: 1, localId: null, content: 'last', createdAt: 5 },
        ];
        expect(await session.decryptMessages(page)).toEqual(expected);
        expect(await session.decryptMessages(page)).toEqual(expected);
        expect(await session.decryptMessage(page[0]!)).toEqual(expected[0]);
        expect(await session.decryptMessage(null)).toBeNull();
        // The second page and the single message came from the cache, and so did the messages
        // without readable content: they are not tried again.
        expect(decrypt).toHaveBeenCalledTimes(1);
    });

    it('are not shown in another session, whatever id the relay gives them', async () => {
        // Shares the cache and the message id with `session`, but not the key. If the id alone
        // decided, this session would be handed the cached 'for s'.
        const other = new SessionEncryption('other', new AES256Encryption(random.bytes(32)), cache);
        const message = stored('a', await session.encryptRawRecord('for s'));
        expect((await session.decryptMessage(message))?.content).toBe('for s');
        expect((await other.decryptMessage(message))?.content).toBeNull();
    });
});

describe('metadata and agent state of a session', () => {
    it('open once for each version', async () => {
        const metadata = await session.encryptMetadata({ path: '/a', host: 'h' });
        const agentState = await session.encryptAgentState({ controlledByUser: true });
        for (let time = 0; time < 2; time++) {
            expect(await session.decryptMetadata(1, metadata)).toEqual({ path: '/a', host: 'h' });
            expect(await session.decryptAgentState(1, agentState)).toEqual({ controlledByUser: true });
        }
        // Two rounds over two records are four reads, of which the second round needs no
        // decrypting.
        expect(decrypt).toHaveBeenCalledTimes(2);
        // The text is the same, but the cache goes by version, so version 2 is decrypted anew.
        await session.decryptMetadata(2, metadata);
        expect(decrypt).toHaveBeenCalledTimes(3);
    });

    it('are kept as they were written, the latest versions', async () => {
        const written = { path: '/a', host: 'h', lastMode: { speed: 'fast' }, summary: { text: 'Fix', by: 'ann' } };
        await session.decryptMetadata(1, await session.encryptMetadata(written));
        // The whole object has to come back, nested fields included, because a change to the
        // metadata writes this form back.
        expect(session.openedMetadata.get(1)).toEqual(written);
        // `readMetadata` takes values that are decrypted already, so no envelopes are needed.
        // After versions 1 to 8 the first is gone and the last two remain, in line with the four
        // that `LatestVersions` holds.
        for (let version = 2; version < 9; version++) session.readMetadata(version, { ...written, version });
        expect([1, 7, 8].map((version) => session.openedMetadata.get(version)?.version)).toEqual([undefined, 7, 8]);
    });

    it('are tried again when they were not readable, and reject text that is not base64', async () => {
        // No text, an envelope of another key, and one that opens but has no `path` and a number
        // as `host`.
        const unreadable = ['', await foreign().encryptRaw({}), await session.encryptRaw({ host: 5 })];
        for (const text of unreadable) expect(await session.decryptMetadata(1, text)).toBeNull();
        // Still version 1: it succeeds after three failures, so those were not cached.
        expect(await session.decryptMetadata(1, await session.encryptRaw({ path: '/', host: 'h' }))).not.toBeNull();

        // Opens well but is no object. For agent state, whatever cannot be read gives an empty
        // object, where metadata gives null.
        const wrong = await session.encryptRaw('idle');
        for (const text of [null, undefined, '', unreadable[1], wrong]) {
            expect(await session.decryptAgentState(1, text)).toEqual({});
        }
        // Again version 1. Had one of the empty objects been cached, it would come back here.
        expect(await session.decryptAgentState(1, await session.encryptRaw({ controlledByUser: false }))).toEqual({
            controlledByUser: false,
        });
        // Here a session differs from a machine, whose methods catch this error, log it and return
        // null.
        await expect(session.decryptMetadata(9, 'not base64!')).rejects.toThrow();
        await expect(session.decryptAgentState(9, 'not base64!')).rejects.toThrow();
        expect(logged).not.toHaveBeenCalled();
    });
});

describe('records of a computer', () => {
    it('remember a daemon state that does not open, for that version only', async () => {
        const good = await machine.encryptDaemonState({ status: 'running' });
        // The null is cached for version 3, so the good text on the next line is not even looked
        // at.
        expect(await machine.decryptDaemonState(3, await foreign().encryptRaw({}))).toBeNull();
        expect(await machine.decryptDaemonState(3, good)).toBeNull();
        expect(await machine.decryptDaemonState(4, good)).toEqual({ status: 'running' });
        // This text makes `openText` throw. `state` is still null then and is cached like any
        // other result, so version 5 stays null as well.
        expect(await machine.decryptDaemonState(5, 'not base64!')).toBeNull();
        expect(await machine.decryptDaemonState(5, good)).toBeNull();
        // The one message is from version 5. The foreign envelope of version 3 opened as null
        // without an error.
        expect(logged).toHaveBeenCalledExactlyOnceWith('Failed to decrypt daemon state:', expect.any(Error));
    });

    it('say why metadata is not readable, and try it again', async () => {
        // Nothing was opened, so the method returns before it checks the fields, and there is
        // nothing to log.
        expect(await machine.decryptMetadata(1, await foreign().encryptRaw({}))).toBeNull();
        expect(logged).not.toHaveBeenCalled();
        // This one opens, but its fields do not pass the check, which is logged with a different
        // message than a failure to decrypt.
        expect(await machine.decryptMetadata(1, await machine.encryptRaw({ host: 5 }))).toBeNull();
        expect(logged).toHaveBeenLastCalledWith('Failed to parse machine metadata:', expect.any(Error));
        expect(await machine.decryptMetadata(1, 'not base64!')).toBeNull();
        expect(logged).toHaveBeenLastCalledWith('Failed to decrypt machine metadata:', expect.any(Error));
        const metadata = { host: 'h', platform: 'linux', jorviCliVersion: '1', jorviHomeDir: '/j', homeDir: '/h' };
        // All four attempts use version 1. Unlike a daemon state, metadata that failed is not
        // cached, so this last one is read.
        expect(await machine.decryptMetadata(1, await machine.encryptMetadata(metadata))).toMatchObject({ host: 'h' });
    });
});

it('reads raw values that count as false, and unreadable ones, as null', async () => {
    for (const record of [session, machine]) {
        for (const value of [0, false, '', null]) {
            // Callers cannot tell a sealed `false` or 0 from a text that does not open, so such
            // values need an object around them.
            expect(await record.decryptRaw(await record.encryptRaw(value))).toBeNull();
        }
        expect(await record.decryptRaw(await record.encryptRaw({ a: 1 }))).toEqual({ a: 1 });
        expect(await record.decryptRaw(await foreign().encryptRaw(1))).toBeNull();
        expect(await record.decryptRaw('not base64!')).toBeNull();
    }
    // Of the two records only the machine logs, and only for the text that is not base64. An
    // envelope of another key gives null without an error.
    expect(logged).toHaveBeenCalledExactlyOnceWith('Failed to decrypt raw data:', expect.any(Error));
});
