/*
 * Checks the wrapper's guards against a fake library that opens everything, so a null can only
 * come from the wrapper itself.
 */
import { expect, it, vi } from 'vitest';
import type { SodiumLibrary } from './sodium.types';
import { createSodium } from './sodiumLibrary';

const key = new Uint8Array(32);
const nonce = new Uint8Array(24);

function createLibrary() {
    const open = vi.fn(() => new Uint8Array());
    const library = { ready: Promise.resolve(), crypto_secretbox_open_easy: open, crypto_box_open_easy: open };
    return { open, sodium: createSodium(library as unknown as SodiumLibrary) };
}

// The phone's library computes length - 16 as an unsigned number: for a shorter text it would ask for nearly all
// memory.
it('keeps texts that are shorter than their authenticator away from the library', async () => {
    const { open, sodium } = createLibrary();
    // Without this wait the calls below would throw instead of giving null.
    await sodium.ready;
    expect(sodium.openSecretBox(new Uint8Array(15), nonce, key)).toBeNull();
    expect(sodium.openBox(new Uint8Array(15), nonce, key, key)).toBeNull();
    expect(open).not.toHaveBeenCalled();
    // Sixteen bytes are an authenticator around an empty text, the shortest input that may reach
    // the library.
    expect(sodium.openSecretBox(new Uint8Array(16), nonce, key)).toEqual(new Uint8Array());
});

it('does not pass off an early call as a text that does not open', () => {
    // Nothing awaits `ready` here, so the flag is still false when the call is made.
    expect(() => createLibrary().sodium.openSecretBox(new Uint8Array(40), nonce, key)).toThrow('before it is ready');
});
