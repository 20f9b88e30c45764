/*
 * Gives both platforms the same behaviour over libsodium. Every operation first checks a flag that
 * is set when the library has loaded. Opening and verifying turn the library's exceptions into
 * null or false, while sealing, signing and making keys let them through.
 */
import type { KeyPair, Sodium, SodiumLibrary } from './sodium.types';

const AUTHENTICATOR_BYTES = 16;

/** Wraps the phone's or the browser's library. What does not open gives null. A call before `ready` throws instead. */
export function createSodium(library: SodiumLibrary): Sodium {
    let isReady = false;
    // Callers must await this promise and not the library's own: it resolves after the flag is
    // set.
    const ready = library.ready.then(() => {
        isReady = true;
    });

    function requireReady(): void {
        if (!isReady) throw new Error('The cryptographic library is used before it is ready');
    }

    /** The phone's library reserves length - 16 bytes before it checks the length: shorter texts must not reach it. */
    function open(sealed: Uint8Array, attempt: () => Uint8Array): Uint8Array | null {
        // Stands outside the `try`, or an early call would look like a text that does not open.
        requireReady();
        // 15 bytes give null here; 16 bytes, an empty text with its authenticator, go on.
        if (sealed.length < AUTHENTICATOR_BYTES) return null;
        try {
            return attempt();
        } catch {
            return null;
        }
    }

    function keyPair(make: () => KeyPair): KeyPair {
        requireReady();
        // Passes on just these two fields, since a library may add others, as libsodium-wrappers
        // does with `keyType`.
        const { publicKey, privateKey } = make();
        return { publicKey, privateKey };
    }

    return {
        ready,
        boxKeyPair: () => keyPair(() => library.crypto_box_keypair()),
        boxKeyPairFromSeed: (seed) => keyPair(() => library.crypto_box_seed_keypair(seed)),
        // The third argument is a public key, the fourth a private one: here the recipient's
        // public key, in `openBox` the sender's.
        sealBox: (plain, nonce, recipient, sender) => {
            requireReady();
            return library.crypto_box_easy(plain, nonce, recipient, sender);
        },
        openBox: (sealed, nonce, sender, recipient) =>
            open(sealed, () => library.crypto_box_open_easy(sealed, nonce, sender, recipient)),
        sealSecretBox: (plain, nonce, key) => {
            requireReady();
            return library.crypto_secretbox_easy(plain, nonce, key);
        },
        openSecretBox: (sealed, nonce, key) =>
            open(sealed, () => library.crypto_secretbox_open_easy(sealed, nonce, key)),
        signKeyPairFromSeed: (seed) => keyPair(() => library.crypto_sign_seed_keypair(seed)),
        sign: (message, privateKey) => {
            requireReady();
            return library.crypto_sign_detached(message, privateKey);
        },
        verify: (signature, message, publicKey) => {
            requireReady();
            // The library throws on a signature or key of the wrong length, which counts as not
            // verified.
            try {
                return library.crypto_sign_verify_detached(signature, message, publicKey);
            } catch {
                return false;
            }
        },
    };
}
