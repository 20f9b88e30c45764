/*
 * Drives authQRWait with fake timers and a scripted fetch, so that waits of many seconds pass at
 * once. Before each test the key pair, the request counter and the stubs are set up anew, but
 * `answers` is not: a test must fill it before it starts waiting. The counter then shows how often
 * the relay was asked.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { encodeBase64 } from '@/encryption/base64';
import { encryptBox } from '@/encryption/libsodium';
import { sodium } from '@/platform/cryptography/sodium';
import { type AuthKeyPair, authQRWait, generateAuthKeyPair } from './authQRWait';

const secret = new Uint8Array(32).fill(7);
let keyPair: AuthKeyPair;
let asked: number;
/**
 * The relay's answers, one for each request. The last one is repeated. Undefined plays a relay that does not answer.
 */
let answers: (Response | Error | undefined)[];

const state = (fields: object) => new Response(JSON.stringify(fields));

beforeEach(async () => {
    await sodium.ready;
    keyPair = generateAuthKeyPair();
    asked = 0;
    vi.useFakeTimers();
    vi.spyOn(console, 'log').mockReturnValue();
    vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
        const answer = answers[Math.min(asked++, answers.length - 1)];
        // A body can be read only once, and the last answer may serve several requests, so each
        // gets its own copy.
        if (answer instanceof Response) return Promise.resolve(answer.clone());
        if (answer) return Promise.reject(answer);
        // Settles only through the caller's abort signal, so the time limit of the request has to
        // end it.
        return new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('Aborted'))));
    });
});

afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
});

const sealedFor = ({ publicKey }: AuthKeyPair) =>
    state({ state: 'authorized', token: 'a.b.c', response: encodeBase64(encryptBox(secret, publicKey)) });

it('asks once a second, also past a network that fails or falls silent, until somebody answers', async () => {
    const progress: number[] = [];
    const failures = [new Error('Network request failed'), new Response('', { status: 502 }), undefined];
    answers = [state({ state: 'requested' }), ...failures, state({ state: 'requested' }), sealedFor(keyPair)];
    const outcome = authQRWait(keyPair, (count) => progress.push(count));
    await vi.advanceTimersByTimeAsync(999);
    expect(asked).toBe(1);
    // Requests go out at 0, 1, 2 and 3 seconds. The fourth hangs until its limit of 15 seconds
    // ends at 18, and the last two follow at 19 and 20.
    await vi.advanceTimersByTimeAsync(1 + 2_000 + 15_000 + 1_000 + 1_000);
    expect(await outcome).toEqual({ secret, token: 'a.b.c' });
    // Only the two "requested" answers count. The three failures between them report no progress.
    expect(progress).toEqual([0, 1]);
});

// The answers are functions because the table is built before beforeEach has made sodium ready and
// created `keyPair`.
it.each([
    ['the relay refuses', () => new Response('{}', { status: 403 })],
    ['the answer was sealed for somebody else', () => sealedFor(generateAuthKeyPair())],
    ['the answer cannot be read', () => state({ state: 'authorized', token: 'a.b.c', response: '%' })],
])('ends at once when %s', async (_, answer) => {
    answers = [answer()];
    expect(await authQRWait(keyPair)).toBeNull();
    expect(asked).toBe(1);
});

it('sends nothing more once it is cancelled', async () => {
    answers = [state({ state: 'requested' })];
    let isOpen = true;
    const outcome = authQRWait(keyPair, undefined, () => !isOpen);
    // Requests went out at 0, 1 and 2 seconds. The cancellation is noticed at 3, before a fourth.
    await vi.advanceTimersByTimeAsync(2_500);
    isOpen = false;
    await vi.advanceTimersByTimeAsync(5_000);
    expect(await outcome).toBeNull();
    expect(asked).toBe(3);
});
