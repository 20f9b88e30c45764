/*
 * Drives fetching, decrypting and picture loading of projects through a stubbed global `fetch`,
 * while sealing and opening use the real encryption code. Each test puts a function in `answer`
 * that builds the response for an address, and the stub notes each request in `asked`, so the
 * tests can check results as well as the number, order and headers of requests. The relay's
 * address and the stub are global state, set before each test and undone after it.
 */
import { createHash } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import { encryptBlob } from '@/encryption/blob';
import { Encryption } from '@/encryption/encryption';
import { sealText } from '@/encryption/sealedText';
import type { ProjectRecord } from '@/wire/projects';
import { setServerUrl } from '../serverConfig';
import { decryptProjectRecord, fetchProjects, loadProjectAvatar } from './apiProjects';

const account = { token: 'secret' };
/**
 * A record with plain defaults. `rest` is spread last, so a test can override a field or add one
 * such as `seq`.
 */
const record = (id: string, rest: Record<string, unknown> = {}) => ({
    id,
    externalId: `external ${id}`,
    metadata: 'm',
    metadataVersion: 1,
    dataEncryptionKey: null,
    avatar: null,
    createdAt: 1,
    updatedAt: 2,
    ...rest,
});

let asked: { url: string; init: RequestInit }[];
/**
 * A function rather than one response, because a response's body can be read only once. The stub
 * looks it up at each request, so a test may replace it halfway.
 */
let answer: (url: string) => Response;

beforeEach(() => {
    setServerUrl('https://relay.example');
    asked = [];
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
        asked.push({ url, init });
        return answer(url);
    });
});
afterEach(() => {
    vi.unstubAllGlobals();
    setServerUrl(null);
});

describe('fetchProjects', () => {
    // `searchParams` decodes the `%2C` between the ids before the split.
    const ids = (url: string) => new URL(url).searchParams.get('ids')?.split(',') ?? [];

    it('asks for each id once, a hundred at a time, and leaves out what is missing', async () => {
        answer = (url) =>
            ids(url).includes('p150')
                ? new Response('', { status: 404 })
                : Response.json({ projects: ids(url).map((id) => record(id)) });
        const wanted = Array.from({ length: 250 }, (_, index) => `p${index}`);
        // `p0` is given twice but asked for once, which leaves 250 ids in requests of 100, 100 and
        // 50. The second request holds p150 and gets a 404, so p100 to p199 are absent from the
        // result while the other 150 keep their order.
        const found = await fetchProjects(account, ['', 'p0', ...wanted]);
        expect(asked.map(({ url }) => ids(url).length)).toEqual([100, 100, 50]);
        expect(asked[0]?.url).toContain('?ids=p0%2Cp1%2C');
        expect(found.map(({ id }) => id)).toEqual([...wanted.slice(0, 100), ...wanted.slice(200)]);
        expect(await fetchProjects(account, [''])).toEqual([]);
        expect(asked).toHaveLength(3);
    });

    it('fails as a whole, once, when one request fails', async () => {
        answer = () => new Response('', { status: 500 });
        await expect(fetchProjects(account, ['a'])).rejects.toThrow('Failed to fetch projects: 500');
        // A 500 is not tried again within the call: the one request is the only one.
        expect(asked).toHaveLength(1);
    });

    // An unreadable `seq` costs only that field, but a version given as text or an absent `avatar`
    // key costs the whole record. An `avatar` of null is accepted.
    it('drops records that break the rules', async () => {
        const { avatar: _avatar, ...withoutAvatar } = record('no avatar key');
        answer = () =>
            Response.json({
                projects: [
                    record('good', { seq: 4 }),
                    record('odd seq', { seq: 'four' }),
                    record('text version', { metadataVersion: '1' }),
                    record('half an avatar', { avatar: { ref: 'r', preview: '', version: 1 } }),
                    withoutAvatar,
                    null,
                ],
            });
        const found = await fetchProjects(account, ['a']);
        expect(found).toEqual([record('good', { seq: 4 }), record('odd seq')]);
        // `toEqual` treats an undefined property like an absent one, so the absence of the key is
        // checked separately.
        expect(found[1]).not.toHaveProperty('seq');
        // A bare list without the `projects` wrapper gives an empty result, not an error.
        answer = () => Response.json([record('a')]);
        expect(await fetchProjects(account, ['a'])).toEqual([]);
    });
});

describe('decryptProjectRecord', () => {
    // An unusable preview costs only the picture and a `kind` of 5 becomes null, but a blank name
    // or a key that does not open makes the whole result null.
    it.each([
        {
            case: 'a data key and a picture',
            metadata: { name: ' app ', kind: 'git' },
            preview: { thumbhash: ' abc ', mimeType: 'image/png' },
            expected: {
                name: 'app',
                kind: 'git',
                avatar: { ref: 'r', version: 3, preview: { thumbhash: 'abc', mimeType: 'image/png' } },
            },
        },
        {
            case: 'no data key',
            withoutKey: true,
            metadata: { name: 'app', kind: '' },
            preview: { thumbhash: 'abc', mimeType: 'image/svg+xml' },
            expected: {
                name: 'app',
                kind: null,
                avatar: { ref: 'r', version: 3, preview: { thumbhash: 'abc', mimeType: 'image/svg+xml' } },
            },
        },
        {
            case: 'a preview that is no picture',
            metadata: { name: 'app', kind: 5 },
            preview: { thumbhash: 'abc', mimeType: 'text/html' },
            expected: { name: 'app', kind: null, avatar: null },
        },
        { case: 'a blank name', metadata: { name: '  ' }, preview: {}, expected: null },
        { case: 'a key that does not open', brokenKey: true, metadata: { name: 'app' }, preview: {}, expected: null },
    ])('$case', async ({ metadata, preview, expected, withoutKey, brokenKey }) => {
        const encryption = await Encryption.create(new Uint8Array(32).fill(1));
        const dataKey = withoutKey ? null : new Uint8Array(32).fill(2);
        // With a null key the texts are sealed by the encryptor that `openEncryption` gives for
        // null, and the record then carries no wrapped key.
        const encryptor = await encryption.openEncryption(dataKey);
        const wrapped = dataKey && encodeBase64(await encryption.encryptEncryptionKey(dataKey));
        const result = await decryptProjectRecord(
            record('p', {
                metadata: await sealText(encryptor, metadata),
                dataEncryptionKey: brokenKey ? 'AAAA' : wrapped,
                avatar: { ref: 'r', preview: await sealText(encryptor, preview), version: 3 },
            }) as ProjectRecord,
            encryption,
        );
        if (!expected) {
            expect(result).toBeNull();
            return;
        }
        const { avatar, ...named } = expected;
        // The project's own `avatar` stays null, since the picture is still to be downloaded. Its
        // reference and opened preview are returned beside the project, with the data key.
        expect(result).toEqual({
            project: expect.objectContaining({ id: 'p', ...named, avatar: null }),
            dataKey,
            avatar,
        });
    });
});

describe('loadProjectAvatar', () => {
    // SHA-256 gives 32 bytes, used here as the key for the blob.
    const blobKey = new Uint8Array(createHash('sha256').update('blob').digest());
    const picture = Uint8Array.of(1, 2, 3);
    const avatar = { ref: 'r', version: 1, preview: { thumbhash: 'abc', mimeType: 'image/png' } };

    // The second address begins with the same characters as the relay's but has another host, so
    // comparing prefixes would wrongly send it the token.
    it.each([
        ['https://relay.example/blobs/1', true],
        ['https://relay.example.evil.net/blobs/1', false],
        ['https://storage.example/blobs/1', false],
    ])('from %s sends the token: %s', async (downloadUrl, withToken) => {
        const sealed = encryptBlob(picture, blobKey);
        // Two requests are answered in turn: the first gets the download address, the second the
        // sealed bytes. The opened bytes 1, 2, 3 are `AQID` in base64, and the type in the `data:`
        // address comes from the preview.
        answer = (url) =>
            url === downloadUrl ? new Response(sealed as Uint8Array<ArrayBuffer>) : Response.json({ downloadUrl });
        expect(await loadProjectAvatar(account, 'p/1', avatar, blobKey)).toEqual({
            ref: 'r',
            version: 1,
            thumbhash: 'abc',
            mimeType: 'image/png',
            uri: 'data:image/png;base64,AQID',
        });
        expect(asked[0]?.url).toBe('https://relay.example/v1/projects/p%2F1/avatar/request-download');
        expect(new Headers(asked[1]?.init.headers).has('authorization')).toBe(withToken);
    });

    it.each([
        ['refused', () => new Response('', { status: 500 })],
        ['an answer without an address', () => Response.json({})],
        [
            'a picture that does not open',
            (url: string) =>
                Response.json(url.endsWith('download') ? { downloadUrl: 'https://x.example/' } : 'rubbish'),
        ],
    ])('%s gives none', async (_case, given) => {
        // Each failure, at either request or at decryption, resolves to null instead of rejecting.
        answer = given;
        expect(await loadProjectAvatar(account, 'p', avatar, blobKey)).toBeNull();
    });
});
