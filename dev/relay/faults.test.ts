/*
 * Turns on fault switches in a running relay and checks what a phone then sees over HTTP and over
 * its socket. One relay serves all tests, while each test signs in its own phone, with a session
 * and an open socket. Most switches carry `times`, so the request after the last counted one shows
 * that the relay is back to normal.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { Fault } from './relayTypes';
import type { Relay } from './startRelay';
import { startRelay } from './startRelay';
import { call, seal, TestPhone, type TestSocket } from './testPhone';

let relay: Relay;
let phone: TestPhone;
let socket: TestSocket;
let sessionId: string;

beforeAll(async () => {
    relay = await startRelay({ control: true });
});
afterAll(() => relay.close());

beforeEach(async () => {
    // Tests here expect settings at version 0 and a session without messages, so they need this
    // new sign-in. The session is created before the socket connects, which keeps its creation out
    // of `socket.updates`.
    phone = await TestPhone.signIn(relay);
    sessionId = phone.account.sessions.create({ metadata: seal('one'), dataEncryptionKey: null }).id;
    socket = await phone.connect();
});
afterEach(() => {
    // The relay outlives the test, so a switch left on would hit the next one. The last test also
    // expects its own fault to be the only one listed.
    relay.faults.clear();
    socket.socket.disconnect();
});

const post = (localId: string) =>
    phone.request('POST', `/v3/sessions/${sessionId}/messages`, { messages: [{ localId, content: seal(localId) }] });
const localIds = () => phone.account.sessions.messages(sessionId).map(({ localId }) => localId);

test('a switch counts down, and one until off ends by hand', async () => {
    relay.faults.set({ kind: 'status', at: '/v1/sessions', status: 503, times: 2 });
    // The three requests run at once and any two of them can meet the switch, hence the sorting
    // before the comparison.
    const statuses = async () =>
        Promise.all([1, 2, 3].map(() => phone.request('GET', '/v1/sessions').then(({ status }) => status)));
    expect((await statuses()).toSorted()).toEqual([200, 503, 503]);
    // Without `times` the switch counts down from infinity, so only `off` ends it. The method in
    // `at` limits it to GET.
    const off = relay.faults.set({ kind: 'status', at: 'GET /v1/sessions', status: 429 });
    expect(await statuses()).toEqual([429, 429, 429]);
    off();
    expect(await statuses()).toEqual([200, 200, 200]);
});

test('a refused connection does no work, a lost answer has done it', async () => {
    relay.faults.set({ kind: 'status', at: '/v3/sessions/{id}/messages', status: 'refused', times: 1 });
    // "refused" breaks the connection before the route runs, so no message is stored. "lostAnswer"
    // breaks it after the route has run, so the message is there although the phone sees the same
    // failure.
    await expect(post('a')).rejects.toThrow();
    expect(localIds()).toEqual([]);
    relay.faults.set({ kind: 'lostAnswer', at: '/v3/sessions/{id}/messages', times: 1 });
    await expect(post('a')).rejects.toThrow();
    expect(localIds()).toEqual(['a']);
    // This is the phone's retry after the lost answer. The same `localId` is accepted with 200 but
    // not stored a second time.
    expect((await post('a')).status).toBe(200);
    expect(localIds()).toEqual(['a']);
});

test('a delay holds the answer back, not the work', async () => {
    relay.faults.set({ kind: 'delay', at: '/v3/sessions/{id}/messages', ms: 80, times: 1 });
    const start = performance.now();
    await post('a');
    // One millisecond of slack, because a timer can fire slightly early when measured with
    // `performance.now`.
    expect(performance.now() - start).toBeGreaterThanOrEqual(79);
    // Read without any further wait: the update has to arrive while the answer is still held back.
    expect(socket.updates.at(-1).body.t).toBe('new-message');
});

test('a conflict leaves a truly changed record behind', async () => {
    // Stands in for a client that holds the key. It returns undefined for settings, so the second
    // half of this test gets the old content under a new version.
    relay.faults.onConflict(async ({ kind, value }) =>
        kind === 'sessionMetadata' ? `${value}${seal('new')}` : undefined,
    );
    relay.faults.set({ kind: 'conflict', at: 'update-metadata', times: 1 });
    const write = (expectedVersion: number) =>
        socket.ask('update-metadata', { sid: sessionId, metadata: seal('mine'), expectedVersion });
    // The metadata starts at version 1. The switch writes first and makes it 2, so the write that
    // expects 1 is turned down and gets the current value and version back; repeated with 2, it
    // succeeds.
    const mismatch = await write(1);
    expect(mismatch).toEqual({ result: 'version-mismatch', version: 2, metadata: `${seal('one')}${seal('new')}` });
    expect(phone.account.sessions.get(sessionId)?.metadata).toBe(mismatch.metadata);
    expect(await write(2)).toMatchObject({ result: 'success' });

    relay.faults.set({ kind: 'conflict', at: '/v1/account/settings', times: 1 });
    const { body } = await phone.request('POST', '/v1/account/settings', { settings: seal('s'), expectedVersion: 0 });
    // The same with settings: version 0 becomes 1 before the write that expects 0 is compared.
    expect(body).toMatchObject({ success: false, error: 'version-mismatch', currentVersion: 1 });
});

test('refusals carry the text that is to be shown', async () => {
    // `*` fits any name, so the two counts are used up by one socket request and one HTTP request.
    // The settings stay at version 0, because the refusal comes before the route's own work.
    relay.faults.set({ kind: 'refusal', at: '*', result: 'forbidden', text: 'Not today', times: 2 });
    const payload = { sid: sessionId, metadata: seal('x'), expectedVersion: 1 };
    expect(await socket.ask('update-metadata', payload)).toEqual({ result: 'forbidden', message: 'Not today' });
    const { body } = await phone.request('POST', '/v1/account/settings', { settings: seal('s'), expectedVersion: 0 });
    expect(body).toMatchObject({ success: false, error: 'forbidden' });
    expect(phone.account.settings.read().settingsVersion).toBe(0);
});

test('a call can stay without an answer', async () => {
    phone.account.sessions.serve(sessionId, async () => ({ ok: true, result: seal('done') }));
    const ask = (timeoutMs?: number) =>
        socket.ask('rpc-call', { method: `${sessionId}:bash`, params: seal('ls') }, timeoutMs);
    relay.faults.set({ kind: 'callAnswer', at: 'bash', answer: 'never', times: 1 });
    // The short limit of 100 ms belongs to the test's `ask`; the relay itself sends nothing back.
    await expect(ask(100)).rejects.toThrow('timed out');
    relay.faults.set({ kind: 'callAnswer', at: 'bash', answer: 'notOk', text: 'Busy', times: 1 });
    expect(await ask()).toEqual({ ok: false, error: 'Busy' });
    // Both switches are used up by now, so this call reaches the handler registered above.
    expect(await ask()).toEqual({ ok: true, result: seal('done') });
});

test.each<[Extract<Fault, { kind: 'updates' }>['change'], string[]]>([
    ['twice', ['a', 'a', 'b']],
    ['outOfOrder', ['b', 'a']],
    ['missing', ['b']],
    ['delayed', ['b', 'a']],
    ['unknownKind', ['from-the-future', 'a', 'b']],
])('updates: %s', async (change, expected) => {
    // With `times: 1` the switch changes the update of `a`, and `b` follows normally. For
    // "delayed", `a` waits 20 ms while `b` goes out at once, and the pause of 40 ms below lets `a`
    // arrive before the check.
    relay.faults.set({ kind: 'updates', at: 'new-message', change, ms: 20, times: 1 });
    phone.account.sessions.append(sessionId, [{ localId: 'a', content: seal('a') }]);
    phone.account.sessions.append(sessionId, [{ localId: 'b', content: seal('b') }]);
    await new Promise((resolve) => setTimeout(resolve, 40));
    await socket.kinds();
    // The extra update of "unknownKind" carries no message, so it is listed by its `t`.
    expect(socket.updates.map(({ body }) => body.message?.localId ?? body.t)).toEqual(expected);
});

test('a silent connection says nothing until it is let go', async () => {
    const off = relay.faults.set({ kind: 'connection', at: phone.account.id, action: 'silence' });
    await expect(socket.ask('rpc-call', {}, 100)).rejects.toThrow('timed out');
    // Sent during the silence, this must be held rather than lost: it arrives once `off` has run.
    phone.account.sendEphemeral({ type: 'usage' });
    off();
    await socket.kinds();
    expect(socket.ephemerals).toEqual([{ type: 'usage' }]);
});

test('a refused handshake is refused once', async () => {
    // Unlike the other connection actions, "refuse" leaves open sockets alone and waits for the
    // next handshake, which uses up its single count.
    relay.faults.set({ kind: 'connection', at: phone.account.id, action: 'refuse', times: 1 });
    await expect(phone.connect()).rejects.toThrow('Refused');
    const other = await phone.connect();
    other.socket.disconnect();
});

test('lists can lose a record or all', async () => {
    const machine = (id: string) =>
        phone.account.machines.register({ id, metadata: seal('m'), dataEncryptionKey: null });
    // Registered so that the empty list below comes from the switch and not from an account
    // without computers.
    machine('m-1');
    relay.faults.set({ kind: 'list', at: '/v1/machines', change: 'empty', times: 1 });
    expect((await phone.request('GET', '/v1/machines')).body).toEqual([]);
    relay.faults.set({ kind: 'list', at: '/v1/sessions', change: { without: sessionId }, times: 1 });
    // The computers come as a bare array, the sessions as an object around one. The switch has to
    // reach the list in both shapes and keep the object.
    expect((await phone.request('GET', '/v1/sessions')).body).toEqual({ sessions: [] });
    expect((await phone.request('GET', '/v1/sessions')).body.sessions).toHaveLength(1);
});

test('a person sets switches over HTTP, where the relay was started for it', async () => {
    const fault = { kind: 'status', at: '/v1/machines', status: 'notJson', times: 1 };
    expect((await call(relay, 'POST', '/dev/faults', fault)).body).toEqual({ faults: [fault] });
    expect((await phone.request('GET', '/v1/machines')).body).toContain('<html>');
    // A numeric status must lie between 200 and 599, so 7 fails the schema and no switch is set.
    expect((await call(relay, 'POST', '/dev/faults', { ...fault, status: 7 })).status).toBe(400);

    // Without `control` the endpoint does not exist, which is why this relay answers 404.
    const plain = await startRelay();
    expect((await call(plain, 'GET', '/dev/faults')).status).toBe(404);
    await plain.close();
});
