/*
 * Compares derived keys with fixed results for a known seed, first as raw keys and then as the
 * seed of a box key pair. A change to the derivation would make existing data unreadable, so the
 * expected values must stand.
 */
import { expect, it, vi } from 'vitest';
import { sodium } from '@/platform/cryptography/sodium';
import { encodeBase64 } from './base64';
import { deriveKey } from './deriveKey';
import { encodeHex } from './hex';

// The suffix enters the root key, so the expected values hold only for this one. Vitest moves the
// mock above the imports, and the other constants stay real.
vi.mock('@/constants/protocol', async (original) => ({ ...(await original()), ROOT_KEY_SUFFIX: 'example-root' }));

const seed = Uint8Array.from({ length: 32 }, (_, index) => index);

// Computed by an independent implementation, so they check the algorithm and not this code's own opinion of it.
it.each([
    [['content'], '3be321476ec2523a7286315635c8d00189889479a2636f12959364120f7bda39'],
    [['analytics', 'id'], '3d04076618e3543b238cf4169bac39a8c95cc5c4cdb7022dc62322bcffa38458'],
])('derives the key at the path %j', (path, key) => {
    expect(encodeHex(deriveKey(seed, 'example-usage', path))).toBe(key);
});

it('makes the content key pair from the derived seed', async () => {
    // The key pair functions of sodium may be used only once it is ready.
    await sodium.ready;
    const { publicKey } = sodium.boxKeyPairFromSeed(deriveKey(seed, 'example-usage', ['content']));
    expect(encodeBase64(publicKey)).toBe('KCeexHhCJJHR1KwMYgHg6sq3/uxRr3oOJ9/gtgszkBo=');
});
