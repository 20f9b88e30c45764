/*
 * Runs a real relay and talks to it with a test phone, mostly over a WebSocket, then checks
 * acknowledged answers and received updates. Relay and tests share one process, so a test can
 * change an account directly through `phone.account` and watch what reaches the sockets. The
 * shared relay and phone are made anew before each test, so versions and sequence numbers can be
 * asserted as exact values. Tests about dropped connections start a relay of their own, because
 * they depend on its options.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Relay } from './startRelay';
import { startRelay } from './startRelay';
import { seal, TestPhone } from './testPhone';

let relay: Relay;
let phone: TestPhone;

beforeEach(async () => {
    relay = await startRelay();
    phone = await TestPhone.signIn(relay);
});
afterEach(() => relay.close());

const create = (text = 'one') => phone.account.sessions.create({ metadata: seal(text), dataEncryptionKey: null });

test('a forged token is refused at the handshake', async () => {
    // The extra letter makes the signature longer than the expected one, so `Tokens.read` gives
    // undefined. The server's middleware then passes on an error, which the client gets as
    // `connect_error`.
    await expect(phone.connect({ token: `${phone.token}x` })).rejects.toThrow('Invalid authentication token');
});

test('every socket of the account hears a posted message, nobody else does', async () => {
    const stranger = await TestPhone.signIn(relay);
    const [first, second, other] = await Promise.all([phone.connect(), phone.connect(), stranger.connect()]);
    // The sockets must be connected before this, or `new-session` would be missing from their
    // updates.
    const { id } = create();
    await phone.request('POST', `/v3/sessions/${id}/messages`, { messages: [{ localId: 'a', content: seal('hi') }] });
    for (const socket of [first, second]) {
        expect(await socket.kinds()).toEqual(['new-session', 'new-message']);
        // Two counters meet here: the update has seq 2 because the session's creation took 1,
        // while the message is the first of its session.
        expect(socket.updates[1]).toMatchObject({
            seq: 2,
            body: { sid: id, message: { seq: 1, localId: 'a', content: { t: 'encrypted', c: seal('hi') } } },
        });
    }
    expect(await other.kinds()).toEqual([]);
});

test('metadata is written by compare-and-set, and the computer hears of the phone', async () => {
    const { id } = create();
    const socket = await phone.connect();
    const heard: number[] = [];
    phone.account.listen({ sessionMetadataWritten: ({ metadataVersion }) => heard.push(metadataVersion) });
    const write = (text: string, expectedVersion: number, sid = id) =>
        socket.ask('update-metadata', { sid, metadata: seal(text), expectedVersion });
    // A new record has version 1, so this write fits and raises it to 2. The next one still
    // expects 1 and gets back the stored version and value.
    expect(await write('two', 1)).toEqual({ result: 'success' });
    expect(await write('three', 1)).toEqual({ result: 'version-mismatch', version: 2, metadata: seal('two') });
    expect(await write('two', 1, 'unknown')).toEqual({ result: 'error', message: 'Record not found' });
    // Neither the mismatch nor the unknown id has told the listener anything.
    expect(heard).toEqual([2]);
    expect(socket.updates.at(-1).body).toEqual({
        t: 'update-session',
        id,
        metadata: { version: 2, value: seal('two') },
    });
});

test('a renamed computer that is offline stays offline', async () => {
    phone.account.machines.register({ id: 'm', metadata: seal('one'), dataEncryptionKey: null });
    phone.account.machines.setActive('m', false);
    const socket = await phone.connect();
    const payload = { machineId: 'm', metadata: seal('two'), expectedVersion: 1 };
    expect(await socket.ask('machine-update-metadata', payload)).toEqual({
        result: 'success',
        version: 2,
        metadata: seal('two'),
    });
    // Registering and switching off happened before the connection, so the rename is the one
    // update heard.
    expect(await socket.kinds()).toEqual(['update-machine']);
    expect(socket.updates[0].body.active).toBe(false);
});

test('a machine that comes back goes on counting its versions', () => {
    const register = (text: string) =>
        phone.account.machines.register({ id: 'm', metadata: seal(text), dataEncryptionKey: null });
    register('one');
    phone.account.machines.remove('m');
    // The count outlives the removal: 1 for the first registration, 2 for the second, although the
    // record in between was gone.
    expect(register('two').metadataVersion).toBe(2);
});

test('calls reach who serves the id; without anybody the answer is no at once', async () => {
    const { id } = create();
    const socket = await phone.connect();
    const stranger = await (await TestPhone.signIn(relay)).connect();
    const call = (from = socket) => from.ask('rpc-call', { method: `${id}:bash`, params: seal('ls') });
    // The handler joins the name and the parameters, so the answer proves that both arrived, the
    // name without its session id.
    const stop = phone.account.sessions.serve(id, async (name, params) => ({ ok: true, result: seal(name + params) }));
    expect(await call()).toEqual({ ok: true, result: seal(`bash${seal('ls')}`) });
    // Handlers are looked up in the caller's own account, so a stranger finds none even with the
    // right id.
    expect(await call(stranger)).toMatchObject({ ok: false });
    stop();
    expect(await call()).toMatchObject({ ok: false });
});

test('who sends more than a megabyte at once loses the connection, a phone as well as a computer', async () => {
    const { id } = create();
    const socket = await phone.connect();
    // The limit is 1,048,576: a million letters pass, 1,100,000 do not.
    let letters = 1_000_000;
    phone.account.sessions.serve(id, async () => ({ ok: true, result: 'a'.repeat(letters) }));
    const call = (params = seal('ls')) => socket.ask('rpc-call', { method: `${id}:bash`, params });
    expect(await call()).toMatchObject({ ok: true });
    letters = 1_100_000;
    expect(await call()).toMatchObject({ ok: false });
    // Even a tiny answer fails now, as the handler stays cut off for a second. The poll below
    // waits until that is over.
    letters = 1;
    expect(await call()).toMatchObject({ ok: false });
    await expect.poll(call, { timeout: 5_000 }).toMatchObject({ ok: true });

    const lost = new Promise((resolve) => socket.socket.once('disconnect', resolve));
    // The connection breaks before an answer can come, so this promise rejects. Without the catch
    // it would count as an unhandled rejection.
    call('a'.repeat(1_100_000)).catch(() => {});
    expect(await lost).toBe('transport close');
});

test('notifications go out only while no phone is in front', async () => {
    await phone.request('POST', '/v1/push-tokens', { token: 'expo/1', provider: 'expo' });
    const socket = await phone.connect();
    const send = () => phone.account.notifications.send({ title: 'Done', body: '' });
    expect(send()).toEqual([]);
    socket.socket.emit('app-state', { state: 'background' });
    // `app-state` is not acknowledged. A round trip on the same socket makes sure that the relay
    // has handled it before the next send.
    await socket.kinds();
    expect(send()).toEqual(['expo/1']);
    await phone.request('DELETE', `/v1/push-tokens/${encodeURIComponent('expo/1')}`);
    expect(send()).toEqual([]);
});

test.each([
    { recovery: true, action: 'drop' as const, recovers: true },
    { recovery: false, action: 'drop' as const, recovers: false },
    { recovery: false, action: 'dropAndRecover' as const, recovers: true },
    { recovery: true, action: 'dropWithoutRecovery' as const, recovers: false },
])('after $action with recovery $recovery, missed events come: $recovers', async ({ recovery, action, recovers }) => {
    const own = await startRelay({ recovery });
    const ada = await TestPhone.signIn(own);
    const socket = await ada.connect({ retry: true });
    const project = (id: string) =>
        ada.account.projects.put({ id, externalId: id, metadata: seal(id), dataEncryptionKey: null });
    project('seen');
    // The client must have received an event before the drop, since a recovery continues from the
    // last one seen.
    await socket.kinds();
    // Waits for the disconnect first and only then for the next `connect`, so the connection that
    // is about to break does not count.
    const back = new Promise((resolve) => socket.socket.once('disconnect', () => resolve(socket.connected())));
    own.faults.set({ kind: 'connection', at: '*', action });
    await new Promise((resolve) => socket.socket.once('disconnect', resolve));
    // Written while the phone is away, before its reconnection after about 10 ms.
    project('missed');
    await back;
    expect(socket.socket.recovered).toBe(recovers);
    expect((await socket.kinds()).length).toBe(recovers ? 2 : 1);
    // Stops the client from reconnecting to a relay that is about to close.
    socket.socket.disconnect();
    await own.close();
});
