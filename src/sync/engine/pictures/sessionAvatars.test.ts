/*
 * Checks which of two session pictures counts as the newer, and how the engine loads pictures from
 * the relay. The rules are called directly with plain objects. Loading runs on a played engine
 * under fake timers: a test sets an answer per method and path, writes sessions into the state,
 * lets time pass, and then looks at the state and the recorded requests. The answers and the write
 * helper read shared variables when they run, so a test changes those before it writes.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { encryptBlob } from '@/encryption/blob';
import type { SessionAvatarDescriptor } from '@/wire/sessionAvatar';
import { MAX_FILE_BYTES } from '../../relay/downloadFile';
import { sampleSession } from '../../storage/testing/sampleRecords';
import { fetchProjects } from '../collections/projects';
import { fetchSessions } from '../collections/sessions';
import { applySessions } from '../sessionWrites';
import { PlayedEngine } from '../testing/playedEngine';
import { type AvatarFields, type AvatarUpdate, avatarAfterList, avatarAfterUpdate } from './sessionAvatarRules';

/**
 * Reference and version come from one number, so `named(7)` belongs to the picture below with its
 * `r7` and version 7.
 */
const named = (version: number): SessionAvatarDescriptor => ({ ref: `r${version}`, preview: 'p', version });
const picture = { ref: 'r7', version: 7, thumbhash: 'hash', mimeType: 'image/png', uri: 'data:' };

describe('which picture is the newer', () => {
    const held: AvatarFields = { avatarDescriptor: named(7), avatarRevision: 7, avatarUpdateSeq: 42, avatar: picture };
    // Drops the revision altogether, so that only the update sequence, 42, is left to compare.
    const { avatarRevision: _, ...unrevised } = held;

    // The sequences contradict the revisions on purpose: revision 8 wins over 7 despite sequence 1
    // against 42, and 5 loses despite 99. The last row has no `avatar` key, so its version 9
    // changes nothing.
    it.each([
        ['a higher revision', held, { avatar: named(8), seq: 1 }, true],
        ['a lower revision', held, { avatar: named(5), avatarVersion: 5, seq: 99 }, false],
        ['without revisions, a later update', unrevised, { avatar: null, seq: 43 }, true],
        ['without revisions, an earlier update', unrevised, { avatar: null, seq: 40 }, false],
        ['an update that says nothing of it', held, { avatarVersion: 9, seq: 99 }, false],
    ])('%s', (_what, before, update: AvatarUpdate, isNewer) => {
        // A newer descriptor also clears the loaded picture, which belonged to the old one. An
        // update that is not newer gives null instead of fields.
        const taken = { avatarDescriptor: update.avatar, avatar: null, avatarUpdateSeq: update.seq };
        if (isNewer) expect(avatarAfterUpdate(before, update)).toMatchObject(taken);
        else expect(avatarAfterUpdate(before, update)).toBeNull();
    });

    const listed = { avatarDescriptor: named(8), avatarRevision: 8 };
    // The two middle states are the one now and the one before the list. In the third row the
    // sequence went from 41 to 42 in between, so the list's null is outdated and version 7 stays.
    // In the fourth it is 42 both times, and the list counts.
    it.each([
        ['a list with a higher revision counts', listed, held, held, 8],
        ['a list with a lower one does not', { ...listed, avatarRevision: 6 }, held, held, 7],
        ['nor one that an update overtook', { avatarDescriptor: null }, unrevised, { avatarUpdateSeq: 41 }, 7],
        ['without such an update it does', { avatarDescriptor: named(8) }, unrevised, unrevised, 8],
    ])('%s', (_what, list, now, before, version) => {
        const after = avatarAfterList(list, now, before);
        // A list never moves the update sequence: it stays 42 whichever side wins.
        expect(after).toMatchObject({ avatarDescriptor: named(version), avatarUpdateSeq: 42 });
        expect(after.avatar).toEqual(version === 7 ? picture : null);
    });
});

describe('loading', () => {
    let played: PlayedEngine;
    let avatarDescriptor: SessionAvatarDescriptor;
    const bytes = Uint8Array.of(1, 2, 3);
    let sealed: Uint8Array<ArrayBuffer>;
    let downloadUrl: string;

    beforeEach(async () => {
        vi.useFakeTimers();
        played = await PlayedEngine.signedIn();
        await played.hold(sampleSession());
        const preview = await played.encryption.encryptRaw({ thumbhash: 'hash', mimeType: 'image/png' });
        avatarDescriptor = { ref: 'r1', preview, version: 1 };
        sealed = new Uint8Array(encryptBlob(bytes, played.encryption.getSessionBlobKey('s1')!));
        downloadUrl = 'https://relay.ombrix.example/blob';
        played.answers['POST /v1/sessions/s1/avatar/request-download'] = () => ({ ref: 'r1', downloadUrl });
        // Makes a new response for each request, because a response body can be read only once.
        played.answers['GET /blob'] = () => new Response(sealed);
    });
    afterEach(() => {
        // Closes the engine while the fake timers are still in place, since those are the ones it
        // was started with.
        played.close();
        vi.useRealTimers();
    });

    // Starts from the session as it is now, so only the descriptor and the given fields change.
    // The 10 ms let the request, the download and the decryption finish before the state is read
    // again.
    const write = async (fields = {}) => {
        applySessions(played.engine, [{ ...played.state.sessions.s1!, avatarDescriptor, ...fields }]);
        await vi.advanceTimersByTimeAsync(10);
        return played.state.sessions.s1?.avatar;
    };
    const downloads = () => played.requests.filter(({ path }) => path === '/blob');

    it('brings the picture once, with the token only to the relay itself', async () => {
        expect(await write()).toMatchObject({ ref: 'r1', thumbhash: 'hash', uri: 'data:image/png;base64,AQID' });
        await write({ updatedAt: 2_000 });
        expect(downloads()).toHaveLength(1);
        expect(downloads()[0]?.headers.get('Authorization')).toBe(`Bearer ${played.credentials.token}`);

        // The version has to rise, since the same descriptor was just shown not to load twice. The
        // reference stays `r1` to match the relay's answer.
        avatarDescriptor = { ...avatarDescriptor, version: 2 };
        // This host merely begins with the relay's name, so a comparison by prefix would send the
        // token along. The picture still loads, but without the header.
        downloadUrl = 'https://relay.ombrix.example.evil.net/blob';
        expect(await write()).toMatchObject({ version: 2 });
        expect(downloads()[1]?.headers.has('Authorization')).toBe(false);
    });

    // The answers are functions because `downloadUrl` is set only in `beforeEach`, after this
    // table is built.
    it.each([
        ['another reference', () => ({ ref: 'r2', downloadUrl })],
        ['an address with a password', () => ({ ref: 'r1', downloadUrl: 'https://a:b@relay.ombrix.example/blob' })],
        ['another scheme', () => ({ ref: 'r1', downloadUrl: 'ftp://relay.ombrix.example/blob' })],
    ])('refuses %s', async (_what, answer) => {
        played.answers['POST /v1/sessions/s1/avatar/request-download'] = answer;
        expect(await write()).toBeUndefined();
        expect(downloads()).toEqual([]);
    });

    it('refuses what is too large, by its announcement and by its size', async () => {
        // The body stays small, so only the announced length can cause the refusal.
        const headers = { 'content-length': String(MAX_FILE_BYTES + 1) };
        played.answers['GET /blob'] = () => new Response(sealed, { headers });
        expect(await write()).toBeUndefined();
        // Leaves 40 bytes for what encryption adds, so the sealed picture still fits the limit. It
        // is sealed with the master key, not the session's, and has to open as well.
        const largest = new Uint8Array(
            encryptBlob(new Uint8Array(MAX_FILE_BYTES - 40), played.encryption.masterBlobKey),
        );
        played.answers['GET /blob'] = () => new Response(largest);
        avatarDescriptor = { ...avatarDescriptor, version: 2 };
        expect(await write()).toMatchObject({ version: 2 });
    });

    it('a picture that cannot be had is asked for again with the next list, not with each sign of life', async () => {
        played.answers['GET /blob'] = () => new Response('', { status: 500 });
        await write();
        await write({ updatedAt: 2_000 });
        expect(downloads()).toHaveLength(1);
        // Without this call the third write would end like the second, with still one download.
        played.engine.avatars.retryFailed();
        await write({ updatedAt: 3_000 });
        expect(downloads()).toHaveLength(2);
    });

    it('gives up after 15 seconds, and when the session is gone', async () => {
        played.answers['GET /blob'] = () => new Promise(() => {});
        await write();
        const { signal } = downloads()[0]!;
        // The write has already used 10 ms, so this reaches 14,010 ms and the next step 15,010 ms,
        // on either side of the limit.
        await vi.advanceTimersByTimeAsync(14_000);
        expect(signal?.aborted).toBe(false);
        await vi.advanceTimersByTimeAsync(1_000);
        expect(signal?.aborted).toBe(true);

        // Clears the failure of the first attempt, so that a second download is running when the
        // session is deleted.
        played.engine.avatars.retryFailed();
        await write({ updatedAt: 2_000 });
        await played.push({ t: 'delete-session', sid: 's1' });
        expect(downloads()[1]?.signal?.aborted).toBe(true);
    });

    it('asks for three at a time, and each has its 15 seconds from then on', async () => {
        const ids = ['s1', 's2', 's3', 's4', 's5'];
        const asked = () => played.requests.filter(({ path }) => path.endsWith('request-download'));
        for (const id of ids) {
            await played.hold(sampleSession({ id }));
            played.answers[`POST /v1/sessions/${id}/avatar/request-download`] = () => new Promise(() => {});
        }
        applySessions(
            played.engine,
            ids.map((id) => ({ ...played.state.sessions[id]!, avatarDescriptor })),
        );
        await vi.advanceTimersByTimeAsync(14_000);
        expect(asked()).toHaveLength(3);
        // A session that is gone lets the next one have its turn.
        await played.push({ t: 'delete-session', sid: 's4' });
        await vi.advanceTimersByTimeAsync(1_100);
        expect(asked().map(({ path, signal }) => [path.split('/')[3], signal?.aborted])).toEqual([
            ['s1', true],
            ['s2', true],
            ['s3', true],
            ['s5', false],
        ]);
        // About 29 seconds after the write, `s5` has waited only some 14, because its time began
        // when a place became free.
        await vi.advanceTimersByTimeAsync(14_000);
        expect(asked()[3]?.signal?.aborted).toBe(false);
    });

    it('asks for those of the newest sessions first, and for those of projects beside them', async () => {
        const ids = ['s1', 's2', 's3', 's4', 's5'];
        const avatar = avatarDescriptor;
        // `s5` is the newest with 4,000 and `s1` the oldest with 0.
        const listed = ids.map((id, at) => played.listed({ id, updatedAt: at * 1_000, projectId: 'p1' }));
        const sessions = (await Promise.all(listed)).map((entry) => ({ ...entry, avatar }));
        played.answers['GET /v1/sessions'] = () => ({ sessions });
        const metadata = await played.encryption.encryptRaw({ name: 'Shop' });
        const times = { createdAt: 1, updatedAt: 1 };
        const project = { id: 'p1', externalId: 'shop', metadata, metadataVersion: 1, ...times };
        played.answers['GET /v1/projects'] = () => ({ projects: [{ ...project, dataEncryptionKey: null, avatar }] });
        const hangs = ids.map((id) => `POST /v1/sessions/${id}/avatar/request-download`);
        for (const request of hangs) played.answers[request] = () => new Promise(() => {});
        await fetchSessions(played.engine);
        await fetchProjects(played.engine);
        await vi.advanceTimersByTimeAsync(10);
        const asked = played.asked.filter((request) => request.endsWith('request-download'));
        // The session requests hang, so `s5`, `s4` and `s3` keep all three places. The project's
        // request goes out all the same, so it does not wait for one of them.
        expect(asked).toEqual([...hangs.slice(2).reverse(), 'POST /v1/projects/p1/avatar/request-download']);
    });
});
