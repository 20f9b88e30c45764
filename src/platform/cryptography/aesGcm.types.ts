/** AES-256-GCM under one key. The sealed form is nonce, ciphertext, tag; each sealing draws a fresh nonce. */
export interface AesGcmKey {
    seal(plain: Uint8Array): Promise<Uint8Array>;
    /** Rejects when the bytes do not open under this key. */
    open(sealed: Uint8Array): Promise<Uint8Array>;
}

/** Takes the 32 bytes of the key. */
export type ImportAesGcmKey = (key: Uint8Array) => Promise<AesGcmKey>;
