import { concatBytes } from '@noble/hashes/utils.js';
import { sealFile } from '@/platform/cryptography/fileSealer';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';

const NONCE_BYTES = 24;
const AUTHENTICATOR_BYTES = 16;

/** Blob envelope: nonce, secret box. */
export function encryptBlob(bytes: Uint8Array, key: Uint8Array): Uint8Array<ArrayBuffer> {
    const nonce = random.bytes(NONCE_BYTES);
    return concatBytes(nonce, sodium.sealSecretBox(bytes, nonce, key));
}

/** Like `encryptBlob`, for a large file: the app stays responsive meanwhile. */
export function encryptFile(bytes: Uint8Array, key: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
    return sealFile(bytes, random.bytes(NONCE_BYTES), key);
}

/** Null if the envelope cannot be decrypted. */
export function decryptBlob(envelope: Uint8Array, key: Uint8Array): Uint8Array | null {
    if (envelope.length < NONCE_BYTES + AUTHENTICATOR_BYTES) return null;
    const nonce = envelope.subarray(0, NONCE_BYTES);
    return sodium.openSecretBox(envelope.subarray(NONCE_BYTES), nonce, key);
}
