/*
 * Runs the socket client against a real socket.io server on a local port, which is started before
 * each test and closed after it. A test scripts the relay through `onConnection` and through
 * middleware that refuses handshakes, then reads the outcome from `statuses`, which the client
 * reports, and `handshakes`, which the relay accepted. Both hooks have to be in place before
 * `initialize`, because that connects at once. The clocks handed to the client shorten, stop or
 * shift its own waits, while the library's timers and the call limit passed to it run in real
 * time.
 */
import { createServer, type Server as HttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Server, type Socket } from 'socket.io';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Clock, systemClock } from '@/utils/async/time';
import type { SocketStatus } from '../../storage/slices/connectionSlice';
import { type CallKeys, DOUBT_AFTER_MS, SocketClient } from './socketClient';

/** Every wait of the client itself takes a few milliseconds, but a late answer puts no line in doubt. */
const hurriedClock: Clock = {
    now: Date.now,
    // The doubt timer keeps its 3,000 ms, far beyond the 200 ms limit of a call, so a call that
    // gets no answer ends first and clears it. A wait for a connection shrinks to 5 ms, even one
    // of 7,000 ms.
    setTimeout: (callback, ms) => setTimeout(callback, ms === DOUBT_AFTER_MS ? ms : 5),
    // The client also passes null, when it disconnects with no reconnect pending. Node ignores
    // that.
    clearTimeout: (timer) => clearTimeout(timer as NodeJS.Timeout),
};

const cipher = {
    encryptRaw: async (value: unknown) => `sealed ${JSON.stringify(value)}`,
    decryptRaw: async (text: string) => (text.startsWith('sealed ') ? JSON.parse(text.slice(7)) : null),
};
/**
 * Knows one session and one computer, so any other id exercises the missing-key errors.
 */
const keys: CallKeys = {
    getSessionEncryption: (id) => (id === 's1' ? cipher : null),
    getMachineEncryption: (id) => (id === 'm1' ? cipher : null),
};

/**
 * Sets the app state that the next handshake reads. It is shared by the whole process, so a test
 * that changes it has to put it back.
 */
const played = globalThis as unknown as { ombrixTest: { setAppState(state: string): void } };

let http: HttpServer;
let relay: Server;
let endpoint: string;
/**
 * A test may replace it, but has to do so before `initialize`: the cleanup disconnects only the
 * client that stands here at the end.
 */
let client: SocketClient;
/**
 * Starts with "disconnected", because a new listener is told the current status at once. A
 * repeated status is not reported again, so several refusals in a row leave one "error".
 */
let statuses: SocketStatus[];
/**
 * One entry per connection that the relay accepted, recovered ones included. A handshake refused
 * by middleware leaves none, so the length counts successful connections.
 */
let handshakes: Record<string, unknown>[];
let onConnection: (socket: Socket) => void;

const until = (condition: () => unknown) => vi.waitFor(() => expect(condition()).toBeTruthy(), { timeout: 3_000 });
/**
 * Looks at the latest status only. After a break, a test first has to wait for the loss or for the
 * next handshake, or the old "connected" would satisfy it.
 */
const connected = () => until(() => statuses.at(-1) === 'connected');

beforeEach(async () => {
    http = createServer();
    // With recovery, a line whose transport was cut comes back with the events it missed.
    // Middleware still runs for such a return, so a scripted refusal applies there too.
    relay = new Server(http, {
        path: '/v1/updates',
        connectionStateRecovery: { maxDisconnectionDuration: 10_000, skipMiddlewares: false },
    });
    handshakes = [];
    // Looked up anew at each connection, so a test can set it after this hook has run. The reset
    // keeps one test's script out of the next.
    onConnection = () => {};
    relay.on('connection', (socket) => {
        handshakes.push(socket.handshake.auth);
        onConnection(socket);
    });
    // Port 0 lets the system pick a free port, which is known only once the server listens. So the
    // endpoint has to be built afterwards.
    await new Promise<void>((resolve) => http.listen(0, '127.0.0.1', resolve));
    endpoint = `http://127.0.0.1:${(http.address() as AddressInfo).port}`;
    statuses = [];
    client = new SocketClient({ clock: hurriedClock, callTimeoutMs: 200 });
    client.onStatusChange((status) => statuses.push(status));
});

// The client goes first: it would otherwise take the closing relay for a lost connection and try
// to come back.
afterEach(async () => {
    client.disconnect();
    await relay.close();
});

describe('the connection', () => {
    it('does nothing before it is initialised, then says who it is and tells the first connection as well', async () => {
        const reconnected = vi.fn();
        client.onReconnected(reconnected);
        // Without a configuration this returns before the status changes. The second call, after
        // `initialize`, finds a socket and opens no other.
        client.connect();
        expect(statuses).toEqual(['disconnected']);
        client.initialize({ endpoint, token: 'one' }, keys);
        client.connect();
        await connected();
        expect(statuses).toEqual(['disconnected', 'connecting', 'connected']);
        expect(reconnected).toHaveBeenCalledTimes(1);
        expect(handshakes).toEqual([
            {
                token: 'one',
                clientType: 'user-scoped',
                jorviClient: expect.stringMatching(/^android\/\d/),
                appState: 'active',
            },
        ]);
    });

    it('is open for who does not want to wait, however the clock ticks meanwhile', async () => {
        let ticks = 0;
        // Each reading is later than the one before, so a limit of zero is over as soon as it is
        // compared with the clock. The last call succeeds because an open connection is returned
        // before the clock is read.
        client = new SocketClient({ clock: { ...hurriedClock, now: () => Date.now() + ticks++ } });
        client.onStatusChange((status) => statuses.push(status));
        await expect(client.connectedWithin(0)).rejects.toThrow();
        client.initialize({ endpoint, token: 'one' }, keys);
        await connected();
        await client.connectedWithin(0);
    });

    it('returns after the relay refused it and after the relay closed it', async () => {
        let refusals = 2;
        // Refuses two attempts and lets the third pass. The library does not retry after a
        // refusal, so each further attempt comes from the client's own timer.
        relay.use((_socket, next) => (refusals-- > 0 ? next(new Error('not now')) : next()));
        client.initialize({ endpoint, token: 'one' }, keys);
        await connected();
        expect(statuses).toEqual(['disconnected', 'connecting', 'error', 'connected']);
        relay.disconnectSockets();
        // The relay counts the second handshake before the client has heard of it, hence the wait
        // for the status as well.
        await until(() => handshakes.length === 2);
        await connected();
        expect(statuses.slice(-2)).toEqual(['disconnected', 'connected']);
    });

    it('comes back with whoever returns to the app, without the wait before the next attempt', async () => {
        // Timers that do not fire switch off the client's own reconnect. Whatever brings the line
        // back must therefore be the change of the app state.
        client = new SocketClient({ clock: { ...systemClock, setTimeout: () => 0 } });
        client.onStatusChange((status) => statuses.push(status));
        client.initialize({ endpoint, token: 'one' }, keys);
        await connected();
        relay.disconnectSockets();
        await until(() => statuses.at(-1) === 'disconnected');
        client.sendAppState('background');
        expect(handshakes).toHaveLength(1);
        client.sendAppState('active');
        await connected();
        expect(handshakes).toHaveLength(2);
    });

    it('does not return in the same moment as all others whom the relay has closed', () => {
        const waits: number[] = [];
        // Records the wait instead of starting it. The new length of the list serves as the
        // timer's id.
        const clock = { ...hurriedClock, setTimeout: (_: () => void, ms: number) => waits.push(ms) };
        for (let phone = 0; phone < 20; phone++) {
            const listeners: Record<string, () => void> = {};
            const socket = {
                active: false,
                on: (event: string, listener: () => void) => Object.assign(listeners, { [event]: listener }),
                onAny: () => {},
            };
            new SocketClient({ clock, open: () => socket as never }).initialize({ endpoint, token: 'one' }, keys);
            // An inactive socket makes the client plan the return itself, after 1,000 ms times a
            // factor between one half and one. A random value of 0.5, for example, gives 750 ms.
            listeners.disconnect?.();
        }
        expect(new Set(waits).size).toBe(20);
        expect(Math.max(...waits)).toBeLessThanOrEqual(1_000);
    });

    it('tells nobody of a return without loss, and delivers what was missed', async () => {
        let first: Socket | undefined;
        onConnection = (socket) => {
            // Keeps the relay's side of the first connection, since the recovered one calls this
            // hook again.
            first ??= socket;
        };
        const reconnected = vi.fn();
        const received: unknown[] = [];
        client.onReconnected(reconnected);
        // Must not be heard: the second registration for the same event takes its place.
        client.onMessage('update', () => received.push('replaced'));
        client.onMessage('update', (payload) => {
            received.push(payload);
            throw new Error('a broken handler');
        });
        const complaint = vi.spyOn(console, 'error').mockReturnValue();
        client.initialize({ endpoint, token: 'one' }, keys);
        await connected();
        // This event is also needed for the recovery. With it the library receives the offset that
        // it names on its return; without one the relay would start a new session.
        relay.emit('update', { seq: 1 });
        await until(() => received.length === 1);
        // Cuts the transport and not the session. A disconnect ordered by the relay could not be
        // recovered.
        first?.conn.close();
        await until(() => statuses.at(-1) === 'disconnected');
        relay.emit('update', { seq: 2 });
        await connected();
        await until(() => received.length === 2);
        expect(received).toEqual([{ seq: 1 }, { seq: 2 }]);
        // The one call belongs to the first connection. The return was recovered, so listeners
        // need not fetch anything again.
        expect(reconnected).toHaveBeenCalledTimes(1);
        expect(complaint).toHaveBeenCalledTimes(2);
        complaint.mockRestore();
    });

    it('goes on with a new token on a new connection, and keeps the old one for the same token', async () => {
        client.initialize({ endpoint, token: 'one' }, keys);
        await connected();
        client.updateToken('one');
        expect(statuses.at(-1)).toBe('connected');
        played.ombrixTest.setAppState('inactive');
        client.updateToken('two');
        // Both statuses are there without waiting, because the old connection is closed and the
        // new one opened within the same call.
        expect(statuses.slice(-2)).toEqual(['disconnected', 'connecting']);
        await connected();
        expect(handshakes.map(({ token, appState }) => [token, appState])).toEqual([
            ['one', 'active'],
            ['two', 'background'],
        ]);
        played.ombrixTest.setAppState('active');
    });
});

describe('calls', () => {
    // Unreadable and absent results both decrypt to null. An empty error text and a null answer
    // both fall back to the general message, as neither carries `ok: true`. Only the session's
    // path names the step that failed, and only for errors thrown within a step, so a refusal by
    // the computer stays unlabelled.
    it.each([
        { answer: { ok: true, result: 'sealed {"done":1}' }, session: { done: 1 }, machine: { done: 1 } },
        { answer: { ok: true, result: 'rubbish' }, session: null, machine: null },
        { answer: { ok: true }, session: null, machine: null },
        { answer: { ok: false, error: 'No such method' }, session: 'No such method', machine: 'No such method' },
        { answer: { ok: false, error: '' }, session: 'RPC call failed', machine: 'RPC call failed' },
        { answer: null, session: 'RPC call failed', machine: 'RPC call failed' },
        {
            answer: 'never',
            session: 'sending the request: The computer did not respond',
            machine: 'The computer did not respond',
        },
    ])('an answer of $answer gives $session', async ({ answer, session, machine }) => {
        const calls: unknown[] = [];
        onConnection = (socket) =>
            socket.on('rpc-call', (call, acknowledge) => {
                // Noted before the answer, so that a call that stays unanswered is listed too.
                calls.push(call);
                if (answer !== 'never') acknowledge(answer);
            });
        client.initialize({ endpoint, token: 'one' }, keys);
        // Connects first: on a slow machine this would use up the time limit of the call.
        await connected();
        const outcome = (call: Promise<unknown>) => call.catch((error: Error) => error.message);
        expect(await outcome(client.sessionRPC('s1', 'bash', { command: 'ls' }))).toEqual(session);
        expect(await outcome(client.machineRPC('m1', 'bash', {}))).toEqual(machine);
        expect(calls).toEqual([
            { method: 's1:bash', params: 'sealed {"command":"ls"}' },
            { method: 'm1:bash', params: 'sealed {}' },
        ]);
    });

    it('fail with words of their own without a connection or a key', async () => {
        await expect(client.rpcCall('s1:bash', '')).rejects.toThrow('Not connected to the server');
        await expect(client.emitWithAck('update-metadata', {})).rejects.toThrow('Socket not connected');
        client.initialize({ endpoint, token: 'one' }, keys);
        // The key is looked up before anything else, so this fails without waiting for the
        // connection.
        await expect(client.sessionRPC('s2', 'bash', {})).rejects.toThrow('Session encryption not found for s2');
        await expect(client.machineRPC('m2', 'bash', {})).rejects.toThrow('Machine encryption not found for m2');
    });

    it('that a person waits for blame the line while there is none', async () => {
        let refuse = true;
        relay.use((_socket, next) => (refuse ? next(new Error('not now')) : next()));
        onConnection = (socket) =>
            socket.on('rpc-call', (_, acknowledge) => acknowledge({ ok: true, result: 'sealed 1' }));
        client.initialize({ endpoint, token: 'one' }, keys);
        // The 7,000 ms pass in 5 ms on this clock. The wait for the line lies outside `rpcCall`,
        // so its error is not turned into one about the computer.
        await expect(client.machineRPC('m1', 'bash', {}, { lineMs: 7_000 })).rejects.toThrow(
            "Can't connect to the server",
        );
        refuse = false;
        await connected();
        expect(await client.machineRPC('m1', 'bash', {}, { lineMs: 7_000 })).toBe(1);
    });

    it('are not made after all once they were reported as failed', async () => {
        const calls: unknown[] = [];
        onConnection = (socket) => socket.on('rpc-call', (call) => calls.push(call.method));
        let refuse = true;
        relay.use((_socket, next) => (refuse ? next(new Error('not now')) : next()));
        client.initialize({ endpoint, token: 'one' }, keys);
        // Gives up while waiting for a line, before the call reaches the library. Had it been
        // handed over, the library would send it on the next connection.
        await expect(client.sessionRPC('s1', 'killSession', {})).rejects.toThrow('did not respond');
        refuse = false;
        await connected();
        // Unanswered, it runs into its limit of 200 ms, which leaves a belated first call time to
        // show up.
        await client.sessionRPC('s1', 'bash', {}).catch(() => {});
        expect(calls).toEqual(['s1:bash']);
    });

    it.each([
        ['a "Stop"', 'without a line', {}],
        ['a "Stop"', 'on a line that has died unseen', {}],
        ['a start', 'without a line', { lineMs: 7_000 }],
        ['a start', 'on a line that has died unseen', { lineMs: 7_000 }],
    ])('do not go out late: %s, pressed %s before the phone slept', async (_, line, patience) => {
        const calls: string[] = [];
        // The acknowledgement is the new length of the list, a number without `ok`. A call that
        // slipped through would thus end as "RPC call failed", which the pattern at the end does
        // not accept.
        onConnection = (socket) => socket.on('rpc-call', ({ method }, acknowledge) => acknowledge(calls.push(method)));
        let refuse = line === 'without a line';
        relay.use((_socket, next) => (refuse ? next(new Error('not now')) : next()));
        let slept = 0;
        // As on a sleeping phone, timers do not run out during the test, except for the short ones before the client
        // connects again.
        const clock = { ...hurriedClock, now: () => Date.now() + slept };
        // Reconnect waits are at most 5,000 ms and shrink to 5. The limits of 7,000 and 50,000 ms
        // keep their length, so the clock reading has to end the call and not the timer.
        clock.setTimeout = (callback, ms) => setTimeout(callback, ms > 5_000 ? ms : 5);
        client = new SocketClient({ clock, callTimeoutMs: 50_000 });
        client.onStatusChange((status) => statuses.push(status));
        client.initialize({ endpoint, token: 'one' }, keys);
        await until(() => statuses.at(-1) === (refuse ? 'error' : 'connected'));
        refuse = true;
        const realNow = Date.now;
        // The library compares its last ping with `Date.now`, so an hour's jump makes it see the
        // line as expired and close it. The client's deadline is set in this shifted time as well.
        const time = vi.spyOn(Date, 'now').mockImplementation(() => realNow() + 3_600_000);
        const outcome = client.machineRPC('m1', 'abort', {}, patience).catch((error: Error) => error.message);
        await until(() => statuses.at(-1) === 'error');
        time.mockRestore();
        // Two hours, because the deadline lies one hour and up to 50 seconds ahead. The returning
        // connection then finds it passed, and the call is dropped instead of sent.
        slept = 2 * 3_600_000;
        refuse = false;
        await connected();
        expect(await outcome).toMatch(/did not respond|Can't connect/);
        expect(calls).toEqual([]);
    });

    it('end with the connection', async () => {
        client.initialize({ endpoint, token: 'one' }, keys);
        // No time limit is given, so closing the connection is what ends this wait. The
        // expectation is attached first, so that the rejection does not go unhandled.
        const write = expect(client.emitWithAck('update-metadata', {})).rejects.toThrow('closed');
        client.disconnect();
        await write;
    });
});

describe('a line that may be dead', () => {
    /** Twenty seconds take one. */
    const quickClock: Clock = { ...hurriedClock, setTimeout: (callback, ms) => setTimeout(callback, ms / 20) };
    // Uses the scale of `quickClock`: a second takes 50 ms, so `later(20)` lasts one real second.
    const later = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 50));
    /** What the line has not delivered yet. Null while it delivers at once. */
    let held: (() => void)[] | null;
    let isComputerSlow: boolean;

    beforeEach(async () => {
        held = null;
        isComputerSlow = false;
        onConnection = (socket) =>
            socket.on('rpc-call', async ({ method }, acknowledge) => {
                // The client's own question goes to "nobody" and is refused at once, even while
                // the computer is slow. Holding answers back stops this one too, which is what
                // makes the line look dead.
                const isForComputer = !method.startsWith('nobody');
                if (isForComputer && isComputerSlow) await later(20);
                const answer = () => acknowledge({ ok: isForComputer });
                if (held) held.push(answer);
                else answer();
            });
        client = new SocketClient({ clock: quickClock });
        client.onStatusChange((status) => statuses.push(status));
        client.initialize({ endpoint, token: 'one' }, keys);
        await connected();
    });

    it('is replaced after a press, so that the next press works', async () => {
        held = [];
        // The doubt begins after 150 real ms, and 500 ms of silence later the line is closed. That
        // fails the pending call long before its 50 seconds are over.
        await expect(client.machineRPC('m1', 'abort', {})).rejects.toThrow('did not respond');
        held = null;
        await until(() => handshakes.length === 2);
        await client.machineRPC('m1', 'abort', {});
    });

    it('is kept while a long text is on its way, and while only the computer is slow', async () => {
        held = [];
        const calls = [
            client.sessionRPC('s1', 'bash', {}, { reads: 'at length' }),
            client.sessionRPC('s1', 'permission', {}),
        ];
        // One real second is longer than the 650 ms after which the unanswered permission call
        // would have had the line replaced. The long read prevents that.
        await later(20);
        for (const answer of held) answer();
        await Promise.all(calls);
        held = null;
        isComputerSlow = true;
        await client.machineRPC('m1', 'spawn-jorvi-session', {});
        expect(handshakes).toHaveLength(1);
    });

    it('is replaced as soon as the last time, if presses were answered at once in between', async () => {
        for (const count of [2, 3]) {
            held = [];
            const startedAt = Date.now();
            await client.machineRPC('m1', 'abort', {}).catch(() => {});
            // Doubt and silence take 150 + 500 = 650 ms. Had the patience stayed doubled after the
            // first round, the second would take 150 + 1,000 = 1,150 ms and fail here.
            expect(Date.now() - startedAt).toBeLessThan(900);
            held = null;
            await until(() => handshakes.length === count);
            await client.machineRPC('m1', 'abort', {});
        }
    });

    it('gets more time after it was replaced in vain, since it may only be slow', async () => {
        held = [];
        await client.machineRPC('m1', 'abort', {}).catch(() => {});
        await until(() => handshakes.length === 2);
        await connected();
        const press = client.machineRPC('m1', 'abort', {});
        // 900 ms lie between the 650 of the first replacement and the 1,150 that apply after it.
        // `held` was not lifted in between, so no prompt answer has reset the patience.
        await later(18);
        for (const answer of held) answer();
        await press;
    });
});

describe('that all has been heard', () => {
    let slept: number;
    /** What the relay does with the small call. */
    let react: (socket: Socket, acknowledge: (answer: unknown) => void) => void;

    beforeEach(async () => {
        slept = 0;
        // Reads `react` when the call arrives, so a test can set it after the connection is up.
        onConnection = (socket) => socket.on('rpc-call', (_, acknowledge) => react(socket, acknowledge));
        // Timers are the system's, but a test can move the clock's reading on, as after a sleep.
        client = new SocketClient({ clock: { ...systemClock, now: () => Date.now() + slept } });
        client.onStatusChange((status) => statuses.push(status));
        expect(await client.heardAllWithin(5_000)).toBe(false);
        client.initialize({ endpoint, token: 'one' }, keys);
        await connected();
    });

    it.each([{ ok: false, error: 'The computer is not connected' }, { ok: true }, null])(
        'is known with the answer %j, and by then it has been',
        async (answer) => {
            const heard: unknown[] = [];
            client.onMessage('update', (payload) => heard.push(payload));
            react = (socket, acknowledge) => {
                // Sent before the answer on the same connection, so all three are handled by the
                // time the answer is read. What the answer says does not matter, not even a
                // refusal.
                for (const seq of [1, 2, 3]) socket.emit('update', seq);
                acknowledge(answer);
            };
            expect(await client.heardAllWithin(5_000)).toBe(true);
            expect(heard).toEqual([1, 2, 3]);
        },
    );

    it.each<[string, typeof react]>([
        ['without an answer', () => {}],
        ['if the connection breaks, though it recovers', (socket) => socket.conn.close()],
        ['if the token is replaced', () => client.updateToken('two')],
        [
            'if the phone sleeps before it reads the answer',
            (_, acknowledge) => {
                // The answer arrives within the 300 ms of real time, but the clock then reads an
                // hour past the limit.
                slept = 3_600_000;
                acknowledge({ ok: false });
            },
        ],
    ])('is not known %s', async (_, reaction) => {
        react = reaction;
        expect(await client.heardAllWithin(300)).toBe(false);
    });
});

describe('requests', () => {
    it('carry the token and the client, unless the caller says otherwise', async () => {
        const sent: [string, RequestInit][] = [];
        const requester = new SocketClient({
            // Enough of a connection for `initialize` to install its listeners on; requests do not
            // use it.
            open: () => ({ on: () => {}, onAny: () => {}, disconnect: () => {} }) as never,
            fetch: async (url, init) => {
                sent.push([url, init]);
                return new Response('unchecked', { status: 500 });
            },
        });
        await expect(requester.request('/v1/x')).rejects.toThrow('SyncSocket not initialized');
        requester.initialize({ endpoint: 'https://relay.example', token: 'one' }, keys);
        expect((await requester.request('/v1/x', { method: 'POST', body: '{}' })).status).toBe(500);
        await requester.request('/v1/x', { headers: { authorization: 'Bearer mine' } });
        // From here on the connection's token no longer counts. Null stands for a logout, and the
        // request fails before `fetch` is called, so `sent` keeps its two entries.
        requester.readCredentialsWith(async () => null);
        await expect(requester.request('/v1/x')).rejects.toThrow('No authentication credentials');

        const headers = sent.map(([, init]) => new Headers(init.headers));
        expect(sent[0]).toEqual([
            'https://relay.example/v1/x',
            expect.objectContaining({ method: 'POST', body: '{}' }),
        ]);
        expect(headers.map((header) => header.get('authorization'))).toEqual(['Bearer one', 'Bearer mine']);
        expect(headers[1]?.get('x-ombrix-client')).toMatch(/^android\//);
        // The shared cleanup knows only `client`, so this one is closed here.
        requester.disconnect();
    });

    it('end when the caller gives up, also in the middle of an answer', async () => {
        http.on('request', (request, response) => {
            // Sends the header and half a body but does not end the answer, so `text()` stays
            // pending until the caller aborts.
            if (request.url === '/v1/half') response.writeHead(200).write('{"half":');
        });
        client.initialize({ endpoint, token: 'one' }, keys);
        const caller = new AbortController();
        const outcome = client
            .request('/v1/half', { signal: caller.signal })
            .then((response) => response.text())
            .catch((error: Error) => error.name);
        setTimeout(() => caller.abort(), 100);
        expect(await outcome).toBe('AbortError');
    });
});
