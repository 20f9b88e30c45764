/*
 * Checks uploads and downloads of sealed files against a stubbed fetch: which requests go out,
 * which of them carry the token, and what a failure says. The stub logs each request and takes its
 * answers from a queue that a test fills beforehand. Both lists start empty for each test, and the
 * server address, the globals and the cache directory are put back afterwards.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setServerUrl } from '../serverConfig';
import {
    type AttachmentUploadTarget,
    downloadEncryptedAttachment,
    requestAttachmentUpload,
    uploadEncryptedBlob,
} from './apiAttachments';
import { getAttachmentDiagnostic } from './attachmentDiagnostics';

const account = { token: 'secret' };
const blob = new Uint8Array([1, 2, 3]);
const here = 'https://relay.example/blobs/1';
const formTarget: AttachmentUploadTarget = {
    uploadUrl: 'https://files.example/bucket',
    method: 'POST',
    formFields: { key: 'k', policy: 'p' },
    ref: 'r',
};
/**
 * Read once when this module loads, so it must be on the global object by then. It reaches the
 * pretend file system in which a form's file is staged.
 */
const hooks = (globalThis as unknown as { ombrixTest: Record<string, (...values: unknown[]) => unknown> }).ombrixTest;

let requests: { line: string; headers: Headers; body: BodyInit | null | undefined }[];
/**
 * Played from the front, one for each request. An Error stands for a fetch that rejects.
 */
let answers: (Response | Error)[];

const json = (value: unknown) => new Response(JSON.stringify(value));
const refused = (status: number, statusText = '') => new Response('', { status, statusText });
const uploadTo = (target: Partial<AttachmentUploadTarget>) =>
    uploadEncryptedBlob({ uploadUrl: here, ref: 'r', ...target }, blob, account);
const ask = () => requestAttachmentUpload(account, 's', 'a.png', 43);
const download = () => downloadEncryptedAttachment(account, 's', 'r');

beforeEach(() => {
    setServerUrl('https://relay.example');
    requests = [];
    answers = [];
    vi.stubGlobal('fetch', async (url: string, { method = 'GET', headers, body }: RequestInit) => {
        requests.push({ line: `${method} ${url}`, headers: new Headers(headers), body });
        // An empty queue answers with status 200 and {}. That is enough for a blob upload, which
        // ignores the body, but it names no place for a transfer.
        const answer = answers.shift() ?? json({});
        if (answer instanceof Error) throw answer;
        return answer;
    });
});

afterEach(() => {
    vi.unstubAllGlobals();
    setServerUrl(null);
    // This switch outlives a test, so the one that turns it off would otherwise break later form
    // uploads.
    hooks.setHasCacheDirectory!(true);
});

it('asks for a place and sends the bare bytes there', async () => {
    answers = [json({ uploadUrl: here, ref: 'r', extra: 1 })];
    const target = await ask();
    // Members that the app does not know survive, because the answer is spread into the target.
    expect(target).toEqual({ uploadUrl: here, ref: 'r', extra: 1 });
    await uploadEncryptedBlob(target, blob, account);

    expect(requests.map(({ line }) => line)).toEqual([
        'POST https://relay.example/v1/sessions/s/attachments/request-upload',
        `PUT ${here}`,
    ]);
    expect(JSON.parse(String(requests[0]!.body))).toEqual({ filename: 'a.png', size: 43 });
    expect(requests[1]!.headers.get('content-type')).toBe('application/octet-stream');
    // The very same array is handed to fetch, not a copy.
    expect(requests[1]!.body).toBe(blob);
});

// Comparing by prefix would take all four for the relay. In the second the host merely begins with
// the relay's name, in the third that name is user info ahead of the host evil.net, and in the
// fourth the port differs.
it.each([
    [here, 'Bearer secret'],
    ['https://relay.example.evil.net/blobs/1', null],
    ['https://relay.example@evil.net/blobs/1', null],
    ['https://relay.example:444/blobs/1', null],
])('at %s the token is %s', async (url, authorization) => {
    await uploadTo({ uploadUrl: url });
    // The upload above was content with the default answer. The download makes two requests, so it
    // needs two answers: the place, then the bytes.
    answers = [json({ downloadUrl: url }), new Response(blob)];
    expect(await download()).toEqual(blob);
    // The request in the middle asks the relay itself for the place, so it has the token whatever
    // the address of the file.
    expect(requests.map(({ headers }) => headers.get('authorization'))).toEqual([
        authorization,
        'Bearer secret',
        authorization,
    ]);
});

it('sends a form with the fields ahead of the file, and leaves nothing behind', async () => {
    let stagedFiles: unknown;
    // Keeps the stub from beforeEach, so that the request is still logged. The files have to be
    // listed while fetch is being called, because the upload removes them once it has settled.
    const play = fetch;
    vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
        stagedFiles = hooks.listFiles!();
        return play(url, init);
    });
    await uploadTo(formTarget);
    expect(stagedFiles).toEqual([expect.stringMatching(/^file:\/\/\/cache\/jorvi-upload-[\da-f-]{36}$/)]);

    const [{ headers, body }] = requests as [(typeof requests)[0]];
    // No token goes to the other host. The content type is left to fetch, which has to add the
    // form's boundary to it.
    expect([...headers]).toEqual([]);
    // A form yields its entries in the order in which they were appended, so this also proves that
    // the file comes last.
    const [key, policy, [name, file]] = body as unknown as [unknown, unknown, [string, File]];
    expect([key, policy, name, file.name, file.type]).toEqual([
        ['key', 'k'],
        ['policy', 'p'],
        'file',
        'blob',
        'application/octet-stream',
    ]);
    expect(new Uint8Array(await file.arrayBuffer())).toEqual(blob);

    // The wrapped stub is still in place. The staged file must also go when fetch rejects.
    answers = [new Error('cut off')];
    await expect(uploadTo(formTarget)).rejects.toThrow('Blob upload (POST) network error: cut off');
    expect(hooks.listFiles!()).toEqual([]);
});

const place = { host: 'relay.example', target: 'jorvi-api' };
/**
 * The path and the signed query must not reach a message that may be logged; the table below
 * expects just the host to remain.
 */
const leak = new Error('no way to https://files.example/a/b?X-Amz-Signature=1');
/**
 * The status is fine but reading the body fails, which tells "body read error" from "network
 * error". The empty message also shows that no colon is added without a cause.
 */
const unreadable = () => new Response(new ReadableStream({ pull: (stream) => stream.error(new Error('')) }));

// Each row has the message, some members of the diagnostic, the call, and the answers to play in
// order. Rows in which the transfer of a download fails first play an answer that names the place.
it.each<[string, object, () => Promise<unknown>, ...(Response | Error)[]]>([
    [
        'Attachment too large (max 10MB)',
        { leg: 'request-upload', method: 'POST', ...place, status: 413 },
        ask,
        refused(413),
    ],
    ['Session not found', { leg: 'request-upload', status: 404 }, ask, refused(404)],
    ['request-upload failed: 500', { status: 500 }, ask, refused(500)],
    [
        'request-upload network error: no way to [url:files.example]',
        { message: 'no way to [url:files.example]' },
        ask,
        leak,
    ],
    ['request-upload response parse error: ', { leg: 'request-upload' }, ask, new Response('<html>')],
    [
        'Blob upload (PUT) failed: 403 Forbidden',
        { leg: 'blob-upload', method: 'PUT', status: 403 },
        () => uploadTo({}),
        refused(403, 'Forbidden'),
    ],
    ['Blob upload (PUT) network error', { leg: 'blob-upload', method: 'PUT' }, () => uploadTo({}), new Error('')],
    [
        'Blob upload (POST) failed: 400 Bad',
        { method: 'POST', host: 'files.example', target: 'external-storage' },
        () => uploadTo(formTarget),
        refused(400, 'Bad'),
    ],
    ['request-download failed: 404', { leg: 'request-download', method: 'POST', status: 404 }, download, refused(404)],
    [
        'Attachment download failed: 410 Gone',
        { leg: 'blob-download', method: 'GET', status: 410 },
        download,
        json({ downloadUrl: here }),
        refused(410, 'Gone'),
    ],
    [
        'Attachment download network error',
        { leg: 'blob-download' },
        download,
        json({ downloadUrl: here }),
        new Error(''),
    ],
    [
        'Attachment download body read error',
        { leg: 'blob-download' },
        download,
        json({ downloadUrl: here }),
        unreadable(),
    ],
])('says "%s"', async (message, diagnostic, call, ...played) => {
    answers = played;
    // A call that succeeds by mistake fails the test too, since its result has no such message.
    const error = await call().catch((reason: Error) => reason);
    // Not compared as a whole, because the text after "response parse error: " comes from the
    // JavaScript engine.
    expect((error as Error).message).toContain(message);
    expect(getAttachmentDiagnostic(error)).toMatchObject(diagnostic);
});

it('fails a form where files cannot rest', async () => {
    hooks.setHasCacheDirectory!(false);
    // Staging the file happens inside the transfer, so its failure is reported as a network error
    // although no request was made.
    const text = 'Blob upload (POST) network error: cacheDirectory unavailable on this platform';
    await expect(uploadTo(formTarget)).rejects.toThrow(text);
});

// The queue is empty, so both calls get {}. The missing address is noticed after the transfer has
// succeeded, which is why these errors carry no diagnostic.
it('does not take an answer without an address for a place', async () => {
    for (const call of [ask, download]) {
        const error = await call().catch((reason: unknown) => reason);
        expect(error).toBeInstanceOf(Error);
        expect(getAttachmentDiagnostic(error)).toBeUndefined();
    }
});
