/*
 * Checks how transfers with the relay behave at their limits: slow or endless bodies, the path of
 * the socket and redirected addresses. The first two groups replace the global `fetch` with a body
 * they produce themselves, while the last two talk to a real HTTP server on the loopback address.
 * `serve` leaves that server in `http`, and the hook after each test closes it and undoes the fake
 * clock, the stub and the stored address.
 */
import { createServer, type Server as HttpServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Server } from 'socket.io';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { downloadEncryptedAttachment } from './attachments/apiAttachments';
import { checkServer } from './checkServer';
import { MAX_FILE_BYTES } from './downloadFile';
import { attemptRelayCall } from './relayCall';
import { downloadProjectAvatar } from './resources/apiProjects';
import { getServerUrl, setServerUrl } from './serverConfig';
import { openRelayConnection } from './socket/relayConnection';

const account = { token: 'secret' };
let http: HttpServer | undefined;

/**
 * Port 0 lets the system pick a free port. Call this once per test: a second server would replace
 * the first in `http`, and the first would stay open.
 */
async function serve(listener?: RequestListener): Promise<string> {
    const server = createServer(listener);
    http = server;
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    return `127.0.0.1:${(server.address() as AddressInfo).port}`;
}

afterEach(() => {
    http?.close().closeAllConnections();
    vi.useRealTimers();
    vi.unstubAllGlobals();
    setServerUrl(null);
});

describe('on a slow line', () => {
    const text = 'Grüße '.repeat(10);

    /**
     * Plays an answer that sends a byte every ten seconds, and falls silent after `silentFrom` bytes. As on the phone,
     * its body ignores that the request was cancelled.
     */
    function trickle(silentFrom: number) {
        vi.useFakeTimers();
        const bytes = new TextEncoder().encode(JSON.stringify(text));
        let sent = 0;
        const pull = async (stream: ReadableStreamDefaultController) => {
            // Once `sent` reaches `silentFrom`, no timer is set and the promise never resolves, so
            // the body hangs without closing or failing.
            await new Promise((resolve) => sent < silentFrom && setTimeout(resolve, 10_000));
            if (sent < bytes.length) stream.enqueue(bytes.slice(sent, ++sent));
            else stream.close();
        };
        vi.stubGlobal('fetch', async () => new Response(new ReadableStream({ pull })));
        const call = { path: '/v1/page', failure: 'Failed', read: (answer: { json(): unknown }) => answer.json() };
        // Turning the rejection into its name here also means it is handled before the test
        // advances the clock.
        return attemptRelayCall('https://relay.example', account, call as never).catch((error: Error) => error.name);
    }

    it.each([
        ['an answer takes as long as it keeps coming', Number.POSITIVE_INFINITY, text],
        ['one that falls silent is given up', 20, 'TimeLimitError'],
    ])('%s', async (_, silentFrom, outcome) => {
        const call = trickle(silentFrom);
        // The text is 82 bytes of JSON, so at ten seconds each, plus ten before the close, the
        // full answer takes 830 of these 1,000 seconds.
        await vi.advanceTimersByTimeAsync(1_000_000);
        expect(await call).toBe(outcome);
    });
});

it.each([
    ['an attachment', () => downloadEncryptedAttachment(account, 's1', 'ref')],
    ['the picture of a project', () => downloadProjectAvatar(account, 'p1')],
])('%s without end is cut off at the largest size of a file', async (_, download) => {
    let sent = 0;
    const pull = (stream: ReadableStreamDefaultController) => {
        sent += 2 ** 20;
        // The end at four times the limit lets the test fail, not run forever, if nothing cuts the
        // download off.
        if (sent > 4 * MAX_FILE_BYTES) stream.close();
        else stream.enqueue(new Uint8Array(2 ** 20));
    };
    const downloadUrl = 'https://files.example/1';
    vi.stubGlobal('fetch', async (url: string) =>
        url === downloadUrl ? new Response(new ReadableStream({ pull })) : Response.json({ downloadUrl }),
    );
    await expect(download()).rejects.toThrow('larger than');
    // Counts what was produced, not what arrived, so it shows that reading stopped early; the
    // margin allows for buffered chunks.
    expect(sent).toBeLessThan(2 * MAX_FILE_BYTES);
});

it.each([
    ['http://HOST/relay/', '/relay/v1/updates'],
    ['Http://HOST', '/v1/updates'],
])('the address %s gets its socket', async (typed, path) => {
    setServerUrl(typed.replace('HOST', await serve()));
    new Server(http, { path });
    const connection = openRelayConnection(getServerUrl(), () => ({}));
    const outcome = await new Promise((resolve) => {
        connection.on('connect', () => resolve('connected'));
        // Resolves with the error, so a wrong path shows up in the assertion and not as a timeout.
        connection.on('connect_error', resolve);
    });
    connection.disconnect();
    expect(outcome).toBe('connected');
});

it.each([
    ['/relay', 'valid'],
    ['/moved', 'refused'],
])('the address %s is %s: only the relay itself counts, not a way to it', async (path, check) => {
    const host = await serve(({ url }, response) => {
        // Following the redirect from `/moved` would reach this greeting, yet the check must still
        // refuse that address.
        if (url === '/relay/') response.end('Welcome to Ombrix Server!');
        else response.writeHead(301, { Location: '/relay/' }).end();
    });
    expect(await checkServer(`http://${host}${path}`)).toBe(check);
});
