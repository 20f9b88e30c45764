/*
 * Checks the relay's HTTP interface from outside, with a real relay and two signed-in phones.
 * Tests often set up records directly on `phone.account` and then look at what a request returns
 * or leaves behind. The relay and both accounts are shared by the tests, so records stay from one
 * test to the next, and a new test needs its own ids or a fresh account where leftovers would
 * matter.
 */
import { randomBytes } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Relay } from './startRelay';
import { PortTakenError, startRelay } from './startRelay';
import { call, seal, signature, TestPhone } from './testPhone';

let relay: Relay;
let phone: TestPhone;
let stranger: TestPhone;

beforeAll(async () => {
    relay = await startRelay();
    // Two separate accounts: `phone` owns most records, and `stranger` tries to reach them or acts
    // as the second person.
    [phone, stranger] = await Promise.all([TestPhone.signIn(relay), TestPhone.signIn(relay)]);
});
afterAll(() => relay.close());

/**
 * Makes a new session without a request and returns its id, so each test can work on one of its
 * own.
 */
const session = () => phone.account.sessions.create({ metadata: seal('{}'), dataEncryptionKey: null }).id;

test('sign-in takes only a signature over the challenge, and the same key finds the same account', async () => {
    // The very same signed body is sent twice, so equal tokens show that the account was found
    // again and not made anew.
    const own = signature();
    const first = await call(relay, 'POST', '/v1/auth', own);
    const again = await call(relay, 'POST', '/v1/auth', own);
    expect(again.body.token).toBe(first.body.token);
    // The middle part of the token is JSON in base64url, and its `sub` is the account id.
    const subject = JSON.parse(Buffer.from(first.body.token.split('.')[1], 'base64url').toString()).sub;
    expect(relay.accounts.get(subject)?.token).toBe(first.body.token);

    // The challenge sent here is not the one that was signed, so the signature can't fit.
    const forged = await call(relay, 'POST', '/v1/auth', signature({ challenge: randomBytes(32) }));
    expect(forged.status).toBe(401);
});

test('a token outlives a restart with the same secret, and means nothing elsewhere', async () => {
    const first = await startRelay({ tokenSecret: 'one' });
    const { token, account } = await TestPhone.signIn(first);
    await first.close();
    // Nobody has signed in to either relay, so `second` can know the account only from the token
    // itself. The one with another secret must not accept it.
    const [second, other] = [await startRelay({ tokenSecret: 'one' }), await startRelay({ tokenSecret: 'two' })];
    expect(second.accounts.byToken(token)?.id).toBe(account.id);
    expect(other.accounts.byToken(token)).toBeUndefined();
    await Promise.all([second.close(), other.close()]);
});

test('a taken port is reported as such', async () => {
    // The shared relay is still listening on this port.
    await expect(startRelay({ port: relay.port })).rejects.toThrow(PortTakenError);
});

test('refusals: no token, a forged one, no client name, malformed bodies', async () => {
    const [header, , signed] = phone.token.split('.');
    // The stranger's payload between the phone's header and signature: each part is genuine, but
    // the signature doesn't belong to this payload.
    const forged = [header, stranger.token.split('.')[1], signed].join('.');
    // A session that exists, so that the 400s below come from the bodies and not from an unknown
    // id.
    const path = `/v3/sessions/${session()}/messages`;
    // Expected status, method, route, body and headers.
    const cases: [number, string, string, unknown, Record<string, string>][] = [
        [401, 'GET', '/v1/sessions', undefined, {}],
        [401, 'GET', '/v1/sessions', undefined, { authorization: `Bearer ${forged}` }],
        [400, 'GET', '/v1/sessions', undefined, { authorization: `Bearer ${phone.token}`, 'x-ombrix-client': '' }],
        [400, 'POST', path, { messages: [] }, { authorization: `Bearer ${phone.token}` }],
        [
            400,
            'POST',
            path,
            { messages: [{ localId: 'a', content: 'no base64' }] },
            { authorization: `Bearer ${phone.token}` },
        ],
        [404, 'GET', '/v1/nothing', undefined, {}],
        [404, 'GET', '//', undefined, {}],
    ];
    for (const [status, method, route, body, headers] of cases) {
        // The second argument names the failing case, since all of them share this line.
        expect((await call(relay, method, route, body, headers)).status, `${method} ${route}`).toBe(status);
    }
});

test('records of another account do not exist for a stranger', async () => {
    // One record of each kind is made for the phone, so a 404 below can't simply mean that there
    // was nothing to find.
    const id = session();
    phone.account.sessions.setActivity(id, { active: true, thinking: false });
    phone.account.machines.register({ id: 'm-1', metadata: seal('{}'), dataEncryptionKey: null });
    phone.account.artifacts.create({ id: 'a-1', header: seal('h'), body: seal('b'), dataEncryptionKey: seal('k') });
    const ref = phone.account.attachments.store(id, randomBytes(50));
    const attempts: [string, string, unknown?][] = [
        ['GET', `/v3/sessions/${id}/messages?after_seq=0`],
        ['POST', `/v3/sessions/${id}/messages`, { messages: [{ localId: 'x', content: seal('x') }] }],
        ['POST', `/v1/sessions/${id}/archive`],
        ['POST', `/v1/sessions/${id}/attachments/request-download`, { ref }],
        ['DELETE', `/v1/sessions/${id}`],
        ['DELETE', '/v1/machines/m-1'],
        ['GET', '/v1/artifacts/a-1'],
    ];
    for (const [method, path, body] of attempts) {
        // The answer is 404 and not 403, so it doesn't reveal that the id exists elsewhere.
        expect((await stranger.request(method, path, body)).status, `${method} ${path}`).toBe(404);
    }
    expect((await stranger.request('GET', '/v1/sessions')).body).toEqual({ sessions: [] });
    // The refused archive and delete must also have had no effect: an archived session would be
    // inactive, a deleted one undefined.
    expect(phone.account.sessions.get(id)?.active).toBe(true);
});

test('a message that is posted again is stored and told once', async () => {
    const id = session();
    const told: string[][] = [];
    // Notes the local ids of each `messagesPosted` call as one group, which shows what was told
    // and in how many calls.
    const stop = phone.account.listen({
        messagesPosted: (_, messages) => told.push(messages.map(({ localId }) => localId!)),
    });
    const post = (...localIds: string[]) =>
        phone.request('POST', `/v3/sessions/${id}/messages`, {
            messages: localIds.map((localId) => ({ localId, content: seal(localId) })),
        });
    const first = await post('a', 'b');
    // Overlaps with the first batch: "b" is known by now, and only "c" is new.
    const repeated = await post('b', 'c');
    stop();
    // The repeated "b" comes back as the stored message, with its first id and `seq`, so a client
    // can safely post again after a lost answer.
    expect(repeated.body.messages[0]).toEqual(first.body.messages[1]);
    expect(phone.account.sessions.messages(id).map(({ seq, localId }) => [seq, localId])).toEqual([
        [1, 'a'],
        [2, 'b'],
        [3, 'c'],
    ]);
    // The second call tells of "c" alone.
    expect(told).toEqual([['a', 'b'], ['c']]);
});

test('pages meet without a gap or an overlap, and tell whether more remains', async () => {
    const id = session();
    // Silent, so that 200 messages don't cause 200 pushes.
    phone.account.sessions.append(
        id,
        Array.from({ length: 200 }, (_, index) => ({ content: seal(`${index}`) })),
        { silent: true },
    );
    const page = async (query: string) => {
        const { body } = await phone.request('GET', `/v3/sessions/${id}/messages?${query}&limit=100`);
        const seqs = body.messages.map(({ seq }: { seq: number }) => seq);
        // First and last `seq`, the count and `hasMore`; on an empty page the first two are
        // undefined.
        return [seqs[0], seqs.at(-1), seqs.length, body.hasMore];
    };
    // A `seq` far beyond the end gives the newest page: the end is cut to 200, so the page starts
    // after 100 and holds 101 to 200.
    expect(await page('before_seq=2147483647')).toEqual([101, 200, 100, true]);
    // Goes on with the first `seq` of the page before. 101 itself is left out, so the pages don't
    // overlap.
    expect(await page('before_seq=101')).toEqual([1, 100, 100, false]);
    expect(await page('before_seq=1')).toEqual([undefined, undefined, 0, false]);
    expect(await page('after_seq=0')).toEqual([1, 100, 100, true]);
    // Forwards, the last `seq` seen is passed on: 100 gives 101 to 200, and `hasMore` is false as
    // the page ends exactly at the last message.
    expect(await page('after_seq=100')).toEqual([101, 200, 100, false]);
    expect(await page('after_seq=200')).toEqual([undefined, undefined, 0, false]);
});

test('a settings write on an old version gets the current record instead', async () => {
    const write = (text: string, expectedVersion: number) =>
        phone.request('POST', '/v1/account/settings', { settings: seal(text), expectedVersion });
    // Holds only while no earlier test writes settings for this phone.
    expect((await phone.request('GET', '/v1/account/settings')).body).toEqual({ settings: null, settingsVersion: 0 });
    expect((await write('first', 0)).body).toEqual({ success: true });
    // The first write made version 1, so expecting 0 is stale. The answer carries the current
    // version and value, which saves the client another read.
    expect((await write('second', 0)).body).toEqual({
        success: false,
        error: 'version-mismatch',
        currentVersion: 1,
        currentSettings: seal('first'),
    });
});

test('an artifact edit counts only when every version fits', async () => {
    const path = '/v1/artifacts/a-2';
    const parts = { header: seal('h1'), body: seal('b1') };
    const create = () => phone.request('POST', '/v1/artifacts', { id: 'a-2', ...parts, dataEncryptionKey: seal('k') });
    expect((await create()).body).toMatchObject({ id: 'a-2', headerVersion: 1, bodyVersion: 1 });
    // The id is taken now, and the second attempt must not overwrite the artifact.
    expect(await create()).toEqual({ status: 409, body: 'Artifact ID already exists' });

    const edit = (change: object) => phone.request('POST', path, change).then(({ body }) => body);
    expect(await edit({ header: seal('h2'), expectedHeaderVersion: 1 })).toEqual({ success: true, headerVersion: 2 });
    // The header is stale, as it has version 2 by now, while the body's version 1 still fits.
    const stale = { header: seal('h3'), expectedHeaderVersion: 1, body: seal('b3'), expectedBodyVersion: 1 };
    expect(await edit(stale)).toEqual({ success: false, error: 'version-mismatch' });
    // Neither part of the stale edit was stored: the header is still "h2", and the body is "b1"
    // although its own version matched.
    expect((await phone.request('GET', path)).body).toMatchObject({ header: seal('h2'), body: seal('b1') });
    // The list leaves the bodies out; they come only with a single artifact.
    expect((await phone.request('GET', '/v1/artifacts')).body.at(-1)).not.toHaveProperty('body');
});

test('a computer joins by a pairing request, a phone by a linking wish', async () => {
    const publicKey = randomBytes(32).toString('base64');
    const status = async () =>
        (await call(relay, 'GET', `/v1/auth/request/status?publicKey=${encodeURIComponent(publicKey)}`)).body;
    expect(await status()).toEqual({ status: 'not_found' });
    // Plays the computer's side directly on the relay, while its state is read over HTTP.
    const request = relay.pairing.request({ publicKey, supportsV2: true });
    expect(await status()).toEqual({ status: 'pending', supportsV2: true });
    const legacy = { publicKey, response: randomBytes(104).toString('base64') };
    // The request was made with `supportsV2`, and a response of 104 bytes is refused for it; the
    // one of 105 bytes below is accepted.
    expect((await phone.request('POST', '/v1/auth/response', legacy)).status).toBe(400);
    const response = randomBytes(105).toString('base64');
    expect((await phone.request('POST', '/v1/auth/response', { publicKey, response })).status).toBe(200);
    // The waiting computer receives the phone's token along with the response, and so joins the
    // same account.
    expect(await request.answered).toEqual({ token: phone.token, response });
    expect(await status()).toMatchObject({ status: 'authorized' });

    // Linking is kept apart from pairing: the same public key starts again at "requested", and
    // here the response of 104 bytes is accepted.
    const ask = () => call(relay, 'POST', '/v1/auth/account/request', { publicKey });
    expect((await ask()).body.state).toBe('requested');
    await phone.request('POST', '/v1/auth/account/response', legacy);
    const authorized = { state: 'authorized', token: phone.token, response: legacy.response };
    // Asked twice, because reading the answer must not use it up.
    expect([(await ask()).body, (await ask()).body]).toEqual([authorized, authorized]);
});

test('an attachment comes back as it was sent: to the relay, to a file server, and by form', async () => {
    const id = session();
    const blob = randomBytes(70_000);
    const path = `/v1/sessions/${id}/attachments`;
    // Undefined stands for the normal way, without a fault. Each of the others is set for one
    // transfer only, so it doesn't carry over into the next round.
    const ways = [undefined, 'putSecondPort', 'formPost'] as const;
    for (const change of ways) {
        if (change) {
            relay.faults.set({ kind: 'transfer', at: '*', change, times: 1 });
        }
        const { body: target } = await phone.request('POST', `${path}/request-upload`, {
            filename: 'a.png',
            size: blob.length,
        });
        // Only the normal way uploads to the relay's own address; the other two must point
        // elsewhere.
        expect(target.uploadUrl.startsWith(`${relay.url}/`)).toBe(change === undefined);
        const form = new FormData();
        for (const [name, value] of Object.entries(target.formFields ?? {})) {
            form.append(name, value as string);
        }
        // The file goes in after the other fields, since form uploads of the S3 kind ignore what
        // follows it.
        form.append('file', new Blob([blob]), 'blob');
        const sent = await fetch(
            target.uploadUrl,
            target.method === 'POST' ? { method: 'POST', body: form } : { method: 'PUT', body: blob },
        );
        expect(sent.status).toBe(200);
        const { body } = await phone.request('POST', `${path}/request-download`, { ref: target.ref });
        const received = await fetch(body.downloadUrl);
        expect(received.headers.get('content-length')).toBe('70000');
        // Compares the bytes themselves, so a changed encoding or a cut body would show even if
        // the length were right.
        expect(blob.equals(Buffer.from(await received.arrayBuffer()))).toBe(true);
    }
    // One byte more than 10 MiB (10 * 1024 * 1024 = 10,485,760).
    const tooLarge = { filename: 'a.png', size: 10_485_761 };
    expect((await phone.request('POST', `${path}/request-upload`, tooLarge)).status).toBe(413);
});

test('friends see each other from their own side', async () => {
    const [ada, ben] = [phone, stranger];
    // Gives the friend status from the adder's side or, if the answer has no user, the HTTP
    // status.
    const add = (who: TestPhone, other: TestPhone) =>
        who
            .request('POST', '/v1/friends/add', { uid: other.account.id })
            .then(({ status, body }) => body.user?.status ?? status);
    // Neither account has a GitHub profile yet, and without one they can't be added; the loop
    // below supplies both.
    expect(await add(ada, ben)).toBe(404);
    for (const [login, { account }] of Object.entries({ ada, ben })) {
        account.profile.write({ github: { id: 1, login, name: login, avatar_url: '', bio: null } });
    }
    expect(await add(ada, ada)).toBe(400);
    expect(await add(ada, ben)).toBe('requested');
    // One request, two views: "requested" for Ada, who asked, and "pending" for Ben, who has yet
    // to answer.
    expect((await ben.request('GET', '/v1/friends')).body.friends).toMatchObject([
        { username: 'ada', status: 'pending' },
    ]);
    // Adding back is how a request is accepted.
    expect(await add(ben, ada)).toBe('friend');
    // The search ignores case and takes the beginning of a name: "BE" finds "ben".
    expect((await ada.request('GET', '/v1/user/search?query=BE')).body.users).toMatchObject([{ status: 'friend' }]);
    expect(ada.account.feed.list().at(-1)?.body).toEqual({ kind: 'friend_accepted', uid: ben.account.id });
    // Ben ends it, and Ada's list is empty too, so removal works on both sides.
    await ben.request('POST', '/v1/friends/remove', { uid: ada.account.id });
    expect((await ada.request('GET', '/v1/friends')).body).toEqual({ friends: [] });
});

test('the feed goes on behind a cursor, the oldest first', async () => {
    // A fresh account, because the friends test leaves entries in the feeds of the shared ones.
    const { account } = await TestPhone.signIn(relay);
    const posted = Array.from({ length: 5 }, (_, index) => account.feed.post({ kind: 'text', text: `${index}` }));
    const read = async (query: string) => {
        const { body } = await call(relay, 'GET', `/v1/feed?${query}`, undefined, {
            authorization: `Bearer ${account.token}`,
        });
        return [body.items.map((item: { body: { text: string } }) => item.body.text).join(''), body.hasMore];
    };
    expect(await read('limit=3')).toEqual(['012', true]);
    // The cursor's own item is left out: after "2" come "3" and "4", and nothing remains.
    expect(await read(`limit=3&after=${posted[2]!.cursor}`)).toEqual(['34', false]);
    // Before "3" there are three items. The two nearest the cursor are returned, still the oldest
    // first, and `hasMore` stands for "0".
    expect(await read(`limit=2&before=${posted[3]!.cursor}`)).toEqual(['12', true]);
});

test('usage is summed by model for every day asked for, also the empty ones', async () => {
    // Months count from 0, so 2 is March. The date is in local time, like the buckets, so the test
    // holds in any time zone.
    const noon = (day: number) => new Date(2026, 2, day, 12).getTime();
    const id = session();
    phone.account.usage.add(
        { at: noon(1), model: 'a', tokens: 10, cost: 0.5 },
        { at: noon(1), model: 'a', tokens: 5, cost: 0.25, sessionId: id },
        { at: noon(3), model: 'b', tokens: 7, cost: 1 },
    );
    const query = { startTime: noon(1) / 1000, endTime: noon(3) / 1000, groupBy: 'day' };
    const { body } = await phone.request('POST', '/v1/usage/query', query);
    // The two rows of the 1st add up to 10 + 5 tokens and 0.5 + 0.25 in cost, with and without a
    // session id alike. The 2nd has a bucket though nothing was used.
    expect(body.usage).toMatchObject([{ tokens: { a: 15 }, cost: { a: 0.75 } }, { tokens: {} }, { tokens: { b: 7 } }]);
    // Buckets are dated at the local midnight, in seconds, and not at the noon where the query
    // starts.
    expect(body.usage[1].timestamp).toBe(new Date(2026, 2, 2).getTime() / 1000);
    expect((await phone.request('POST', '/v1/usage/query', { ...query, sessionId: 'other' })).status).toBe(404);
});

test('pages of this computer may call from any port, others may not', async () => {
    // Sends what a browser asks before a cross-origin call; `fetch` in Node lets the test set the
    // origin itself.
    const preflight = (origin: string) => fetch(`${relay.url}/v1/sessions`, { method: 'OPTIONS', headers: { origin } });
    const own = await preflight('http://localhost:8081');
    expect(own.headers.get('access-control-allow-origin')).toBe('http://localhost:8081');
    // A browser sends a custom header only if the preflight answer allows it, so without this the
    // app's requests would never go out.
    expect(own.headers.get('access-control-allow-headers')).toContain('X-Ombrix-Client');
    expect((await preflight('https://elsewhere.example')).status).toBe(403);
});
