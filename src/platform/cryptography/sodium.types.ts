export interface KeyPair {
    publicKey: Uint8Array;
    privateKey: Uint8Array;
}

/**
 * NaCl boxes, secret boxes and Ed25519 signatures. All sealed forms are the combined ones: authenticator, ciphertext.
 * What does not open gives null; sealing throws when an argument has a wrong length.
 */
export interface Sodium {
    /** Every other member may be used once this has resolved. */
    readonly ready: Promise<void>;
    boxKeyPair(): KeyPair;
    /** The private key is the first half of SHA-512 of the 32-byte seed. */
    boxKeyPairFromSeed(seed: Uint8Array): KeyPair;
    sealBox(plain: Uint8Array, nonce: Uint8Array, recipient: Uint8Array, sender: Uint8Array): Uint8Array;
    openBox(sealed: Uint8Array, nonce: Uint8Array, sender: Uint8Array, recipient: Uint8Array): Uint8Array | null;
    sealSecretBox(plain: Uint8Array, nonce: Uint8Array, key: Uint8Array): Uint8Array;
    openSecretBox(sealed: Uint8Array, nonce: Uint8Array, key: Uint8Array): Uint8Array | null;
    /** The private key has 64 bytes: the seed and the public key. */
    signKeyPairFromSeed(seed: Uint8Array): KeyPair;
    sign(message: Uint8Array, privateKey: Uint8Array): Uint8Array;
    verify(signature: Uint8Array, message: Uint8Array, publicKey: Uint8Array): boolean;
}

/** What the phone's library and the browser's library offer under the same names and with the same arguments. */
export interface SodiumLibrary {
    readonly ready: Promise<void>;
    crypto_box_keypair(): KeyPair;
    crypto_box_seed_keypair(seed: Uint8Array): KeyPair;
    crypto_box_easy(plain: Uint8Array, nonce: Uint8Array, publicKey: Uint8Array, privateKey: Uint8Array): Uint8Array;
    crypto_box_open_easy(
        sealed: Uint8Array,
        nonce: Uint8Array,
        publicKey: Uint8Array,
        privateKey: Uint8Array,
    ): Uint8Array;
    crypto_secretbox_easy(plain: Uint8Array, nonce: Uint8Array, key: Uint8Array): Uint8Array;
    crypto_secretbox_open_easy(sealed: Uint8Array, nonce: Uint8Array, key: Uint8Array): Uint8Array;
    crypto_sign_seed_keypair(seed: Uint8Array): KeyPair;
    crypto_sign_detached(message: Uint8Array, privateKey: Uint8Array): Uint8Array;
    crypto_sign_verify_detached(signature: Uint8Array, message: Uint8Array, publicKey: Uint8Array): boolean;
}
