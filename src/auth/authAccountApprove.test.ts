/*
 * Runs approveDevice with real encryption against a fake fetch that records each request body. One
 * test opens the recorded envelope with the new device's private key, and the other counts how
 * many requests a failing approval makes.
 */
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { decryptBox } from '@/encryption/libsodium';
import { sodium } from '@/platform/cryptography/sodium';
import { approveDevice } from './authAccountApprove';

/**
 * Runs from 255 down to 224, so no two bytes are equal and a reordered or shortened secret would
 * fail the comparison.
 */
const secret = Uint8Array.from({ length: 32 }, (_, index) => 255 - index);
const credentials = { token: 'token', secret: encodeBase64(secret, 'base64url') };

function playRelay(status = 200) {
    const bodies: { publicKey: string; response: string }[] = [];
    vi.stubGlobal('fetch', async (_url: string, { body }: RequestInit) => {
        bodies.push(JSON.parse(String(body)));
        return new Response('anything', { status });
    });
    return bodies;
}

beforeAll(() => sodium.ready);
afterEach(() => void vi.unstubAllGlobals());

it('seals the bytes of the secret for the new device alone, anew each time', async () => {
    const bodies = playRelay();
    const { publicKey, privateKey } = sodium.boxKeyPair();
    await approveDevice(credentials, publicKey);
    await approveDevice(credentials, publicKey);
    const envelope = decodeBase64(bodies[0]!.response);
    expect(bodies[0]!.publicKey).toBe(Buffer.from(publicKey).toString('base64'));
    // An envelope of 104 bytes is 72 more than the 32 raw bytes of the secret. Sealing its longer
    // base64url text would not fit that length.
    expect([envelope.length, decryptBox(envelope, privateKey)]).toEqual([104, secret]);
    expect(bodies[1]!.response).not.toBe(bodies[0]!.response);
});

// With 31 or 33 bytes the relay would answer 200, so the rejection must come from the length check
// before any request. The 503 row shows that a failed call is not repeated.
it.each([
    [31, 200, 0],
    [33, 200, 0],
    [32, 503, 1],
])('a key of %i bytes and a relay that says %i fail after %i requests', async (length, status, requests) => {
    const bodies = playRelay(status);
    await expect(approveDevice(credentials, new Uint8Array(length).fill(9))).rejects.toThrow();
    expect(bodies).toHaveLength(requests);
});
