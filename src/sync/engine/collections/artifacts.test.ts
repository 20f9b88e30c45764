/*
 * Runs the artifact functions against a played engine: `played.answers` holds the relay's replies
 * by method and path, `played.push` delivers updates, and `played.state` shows what the app then
 * holds. Headers and bodies are encrypted with real keys, so the tests cover decryption too. Much
 * of it concerns order, with updates pushed from inside an answer so that they arrive while a
 * request is still under way. Versions decide which content stays.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ArtifactEncryption } from '@/encryption/artifactEncryption';
import { encodeBase64 } from '@/encryption/base64';
import type { ArtifactRecord } from '../../relay/resources/apiArtifacts';
import { PlayedEngine } from '../testing/playedEngine';
import { createArtifact, fetchArtifactsList, fetchArtifactWithBody, updateArtifact } from './artifacts';

const dataKey = new Uint8Array(32).fill(5);
const keys = new ArtifactEncryption(dataKey);
const LIST = 'GET /v1/artifacts';

let played: PlayedEngine;

beforeEach(async () => {
    played = await PlayedEngine.signedIn();
    vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
    played.close();
    vi.restoreAllMocks();
});

/** An artifact as the relay lists it, without a body. */
async function record(fields: Partial<ArtifactRecord> = {}): Promise<ArtifactRecord> {
    // By default the header has version 3 and there is neither a body nor a body version. Later
    // expectations count from that 3, and `fields` comes last so that a test can override each
    // part.
    return {
        id: 'a',
        header: await keys.encryptHeader({ title: 'Plan', sessions: ['s1', 's2'], draft: true }),
        headerVersion: 3,
        dataEncryptionKey: encodeBase64(await played.encryption.encryptEncryptionKey(dataKey)),
        seq: 7,
        createdAt: 1,
        updatedAt: 2,
        ...fields,
    };
}

async function hold(fields: Partial<ArtifactRecord> = {}): Promise<void> {
    const listed = await record(fields);
    // The record is encrypted beforehand, and the document reaches the state through a fetch of
    // the list, not by writing to the state directly.
    played.answers[LIST] = () => [listed];
    await fetchArtifactsList(played.engine);
}

const held = () => played.state.artifacts.a;
const posted = () => played.requests.filter(({ method }) => method === 'POST').map(({ body }) => body);

describe('the list', () => {
    it('brings headers, and leaves out what was not wrapped for this account', async () => {
        // One good entry and four damaged ones. Null and a numeric header are malformed and left
        // out. `unreadable` has a good data key but a header that cannot be decrypted, so it
        // stays, marked as such. `foreign` has a data key that this account cannot open, so it is
        // left out.
        const entries = [
            await record(),
            null,
            { ...(await record({ id: 'odd' })), header: 7 },
            await record({ id: 'unreadable', header: 'AAAA' }),
            await record({ id: 'foreign', dataEncryptionKey: 'AAAA' }),
        ];
        played.answers[LIST] = () => entries;
        await fetchArtifactsList(played.engine);
        expect(played.state.artifacts).toEqual({
            a: expect.objectContaining({
                title: 'Plan',
                sessions: ['s1', 's2'],
                draft: true,
                isDecrypted: true,
                seq: 7,
            }),
            unreadable: expect.objectContaining({ title: null, isDecrypted: false }),
        });
        // Undefined means that the body is not loaded, while null would mean that the document is
        // empty.
        expect(held()?.body).toBeUndefined();
    });

    it('is older than what came while it was fetched', async () => {
        await hold();
        await played.push({ t: 'new-artifact', artifactId: 'b', ...(await record()) });
        const listed = [await record(), await record({ id: 'b' })];
        const value = await keys.encryptHeader({ title: 'New plan' });
        // The listed records were made before the two pushes. The answer therefore still has
        // version 3 of `a` and the deleted `b`, and must neither undo version 4 nor bring `b`
        // back.
        played.answers[LIST] = async () => {
            await played.push({ t: 'update-artifact', artifactId: 'a', header: { value, version: 4 } });
            await played.push({ t: 'delete-artifact', artifactId: 'b' });
            return listed;
        };
        await fetchArtifactsList(played.engine);
        expect(played.state.artifacts).toEqual({ a: expect.objectContaining({ title: 'New plan', headerVersion: 4 }) });
    });

    it('keeps a loaded body only while it is the latest', async () => {
        const body = await keys.encryptBody({ body: 'Text' });
        await played.push({ t: 'new-artifact', artifactId: 'a', ...(await record({ body, bodyVersion: 2 })) });
        // The list brings no text, only a version. At 2 it equals that of the loaded body, which
        // stays; at 3 the loaded text is outdated and has to go.
        await hold({ bodyVersion: 2 });
        expect(held()?.body).toBe('Text');
        await hold({ bodyVersion: 3 });
        expect(held()).toMatchObject({ title: 'Plan', bodyVersion: 3 });
        expect(held()?.body).toBeUndefined();
    });

    it('counts again from where a restored relay counts', async () => {
        const body = await keys.encryptBody({ body: 'Lost' });
        await played.push({ t: 'new-artifact', artifactId: 'a', ...(await record({ body, bodyVersion: 2 })) });
        // Both versions are lower than the held ones, 2 after 3 and 1 after 2, yet the list wins
        // because nothing was pushed during the fetch. The loaded text belongs to a body version
        // that the relay no longer has, so it is dropped.
        await hold({ header: await keys.encryptHeader({ title: 'Restored' }), headerVersion: 2, bodyVersion: 1 });
        expect(held()).toMatchObject({ title: 'Restored', headerVersion: 2, bodyVersion: 1 });
        expect(held()?.body).toBeUndefined();
    });
});

it('loads a document with its body for the caller alone', async () => {
    const whole = await record({ body: await keys.encryptBody({ body: 'Text' }), bodyVersion: 2 });
    played.answers['GET /v1/artifacts/a'] = () => whole;
    expect(await fetchArtifactWithBody(played.engine, 'a')).toMatchObject({
        title: 'Plan',
        body: 'Text',
        bodyVersion: 2,
    });
    // The document goes to the caller and is not entered into the state.
    expect(played.state.artifacts).toEqual({});
    expect(await fetchArtifactWithBody(played.engine, 'unknown')).toBeNull();
});

it('creates a document that only this account can open', async () => {
    played.answers['POST /v1/artifacts'] = ({ body: { id } }) => ({
        id,
        headerVersion: 1,
        bodyVersion: 1,
        seq: 9,
        createdAt: 1,
        updatedAt: 1,
    });
    const id = await createArtifact(played.engine, 'Plan', null);
    const { header, body, dataEncryptionKey } = posted()[0];
    // Opens the posted data key with the account's encryption and the content with that key, which
    // proves that the key sent along fits what was encrypted.
    const created = new ArtifactEncryption((await played.encryption.decryptEncryptionKey(dataEncryptionKey))!);
    expect(await created.decryptHeader(header)).toMatchObject({ title: 'Plan' });
    // A missing body is encrypted as well, as an object that holds null.
    expect(await created.decryptBody(body)).toEqual({ body: null });
    expect(played.state.artifacts[id]).toMatchObject({ id, title: 'Plan', body: null, seq: 9, isDecrypted: true });
});

it('finds its own document at the relay when the answer was lost', async () => {
    const stored = await record({ bodyVersion: 1 });
    played.answers['POST /v1/artifacts'] = ({ body: request }) => {
        // The relay has stored the document under the id from the request, but replies with 409.
        // Reading that id returns the sent content with the stored header version 3, and creation
        // must succeed with it.
        played.answers[`GET /v1/artifacts/${request.id}`] = () => ({ ...stored, ...request });
        return new Response('', { status: 409 });
    };
    const id = await createArtifact(played.engine, 'Plan', 'Text');
    expect(played.state.artifacts[id]).toMatchObject({ id, title: 'Plan', body: 'Text', headerVersion: 3 });
});

describe('a change', () => {
    // Sessions and draft default to what the held document has, so that a test changes only the
    // title or the body unless it says otherwise.
    const change = (title: string | null, body: string | null, sessions: unknown = ['s1', 's2']) =>
        updateArtifact(played.engine, 'a', title, body, sessions, true);

    beforeEach(async () => {
        const body = await keys.encryptBody({ body: 'Text' });
        await played.push({ t: 'new-artifact', artifactId: 'a', ...(await record({ body, bodyVersion: 2 })) });
        // This answer names no versions, so a change that meets it leaves the held ones at 3 and
        // 2.
        played.answers['POST /v1/artifacts/a'] = () => ({ success: true });
    });

    // The first row equals what is held and sends nothing. The second sends the body alone,
    // expecting version 2. The third only swaps the sessions; their order counts, so the header is
    // sent, expecting version 3.
    it.each<[string, string, unknown, object[]]>([
        ['Plan', 'Text', ['s1', 's2'], []],
        ['Plan', 'More', ['s1', 's2'], [{ body: expect.any(String), expectedBodyVersion: 2 }]],
        ['Plan', 'Text', ['s2', 's1'], [{ header: expect.any(String), expectedHeaderVersion: 3 }]],
    ])('to %s, %s and %j sends what is new', async (title, body, sessions, requests) => {
        await change(title, body, sessions);
        expect(posted()).toEqual(requests);
        expect(held()).toMatchObject({ title, body, sessions, headerVersion: 3, bodyVersion: 2 });
    });

    it('leaves the part alone that somebody else changes meanwhile', async () => {
        const value = await keys.encryptBody({ body: 'Theirs' });
        played.answers['POST /v1/artifacts/a'] = async () => {
            // Body version 3 arrives before the answer to the header change. The answer may then
            // set only the title and header version 4, not put back the text from when the change
            // began.
            await played.push({ t: 'update-artifact', artifactId: 'a', body: { value, version: 3 } });
            return { success: true, headerVersion: 4 };
        };
        await change('Mine', 'Text');
        expect(held()).toMatchObject({ title: 'Mine', headerVersion: 4, body: 'Theirs', bodyVersion: 3 });
    });

    it('that somebody else has changed again before its answer came shows their words', async () => {
        const theirs = {
            header: { value: await keys.encryptHeader({ title: 'Theirs' }), version: 5 },
            body: { value: await keys.encryptBody({ body: 'Their text' }), version: 4 },
        };
        played.answers['POST /v1/artifacts/a'] = async () => {
            // The pushed versions 5 and 4 are higher than the 4 and 3 in the answer that follows,
            // so the late answer must not overwrite them.
            await played.push({ t: 'update-artifact', artifactId: 'a', ...theirs });
            return { success: true, headerVersion: 4, bodyVersion: 3 };
        };
        await change('Mine', 'My text');
        expect(held()).toMatchObject({ title: 'Theirs', headerVersion: 5, body: 'Their text', bodyVersion: 4 });
    });

    it('that arrived although its answer was lost is no conflict', async () => {
        played.answers['POST /v1/artifacts/a'] = async ({ body: { header } }) => {
            // The relay reports a mismatch although it already holds the very header that was
            // sent, as version 4. The body it returns cannot be decrypted, but its version 2 is
            // the held one, so the loaded text stays.
            const stored = await record({ header, headerVersion: 4, body: 'AAAA', bodyVersion: 2 });
            played.answers['GET /v1/artifacts/a'] = () => stored;
            return { success: false, error: 'version-mismatch' };
        };
        await change('Mine', 'Text');
        expect(held()).toMatchObject({ title: 'Mine', headerVersion: 4, body: 'Text', bodyVersion: 2 });
    });

    it.each([
        ['version-mismatch', 'Artifact was modified by another client. Please refresh and try again.'],
        [undefined, 'Failed to update artifact'],
    ])('that is refused with %s changes nothing', async (error, message) => {
        const before = held();
        played.answers['POST /v1/artifacts/a'] = () => ({ success: false, error });
        await expect(change('Mine', 'Text')).rejects.toThrow(message);
        // Asks for the same object, so not even an equal copy may replace the held document after
        // a refusal.
        expect(held()).toBe(before);
    });

    it('of a body that was never loaded is based on the latest, a header on the one that was seen', async () => {
        // A list without a body version drops the text that was loaded before the test.
        await hold({ headerVersion: 4, bodyVersion: undefined });
        const latest = await record({ headerVersion: 9, bodyVersion: 9 });
        played.answers['GET /v1/artifacts/a'] = () => latest;
        await change('Mine', 'Text');
        // The header expects version 4, which the user saw, so the relay can notice that it has
        // moved on to 9. For the body no version is held, so the latest, 9, is fetched first.
        expect(posted()).toMatchObject([{ expectedHeaderVersion: 4, expectedBodyVersion: 9 }]);
    });
});

describe('pushed changes', () => {
    it('of header and body, one right after the other, both hold', async () => {
        await hold();
        const header = { value: await keys.encryptHeader({ title: '' }), version: 4 };
        const body = { value: await keys.encryptBody({ body: 'Text' }), version: 2 };
        // The second push does not wait for the first. Each has to change the document as it is
        // once decryption is done; written from an earlier copy, one would erase the other's part.
        await Promise.all([
            played.push({ t: 'update-artifact', artifactId: 'a', header }),
            played.push({ t: 'update-artifact', artifactId: 'a', body }, { seq: 200, createdAt: 90 }),
        ]);
        // The empty title is held as null, and the sequence number and time come from the stamp of
        // the second push.
        const changed = { title: null, headerVersion: 4, body: 'Text', bodyVersion: 2, seq: 200, updatedAt: 90 };
        expect(held()).toMatchObject(changed);
    });

    it('of a document that is not known bring the list', async () => {
        // Replaced so that no fetch starts, and the request for one can be counted.
        const refresh = vi.spyOn(played.engine.loops.artifacts, 'invalidate').mockReturnValue();
        await played.push({ t: 'update-artifact', artifactId: 'a', header: { value: 'AAAA', version: 4 } });
        expect(refresh).toHaveBeenCalledOnce();
        expect(played.state.artifacts).toEqual({});
    });

    it('leave a body unloaded that comes without its version', async () => {
        const body = await keys.encryptBody({ body: 'Text' });
        // The record has a body but no `bodyVersion`. Without it the text could not be compared
        // with later versions, so only the header is taken over.
        await played.push({ t: 'new-artifact', artifactId: 'a', ...(await record({ body })) });
        expect(held()).toMatchObject({ title: 'Plan' });
        expect(held()?.body).toBeUndefined();
    });
});
