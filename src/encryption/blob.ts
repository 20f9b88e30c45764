import { concatBytes } from '@noble/hashes/utils.js';
import { random } from '@/platform/random';
import { sodium } from '@/platform/sodium';

export const SECRET_BOX_NONCE_BYTES = 24;
const AUTHENTICATOR_BYTES = 16;

/** Blob envelope: nonce, secret box. */
export function encryptBlob(bytes: Uint8Array, key: Uint8Array): Uint8Array {
    const nonce = random.bytes(SECRET_BOX_NONCE_BYTES);
    return concatBytes(nonce, sodium.sealSecretBox(bytes, nonce, key));
}

/** Null for what does not open. */
export function decryptBlob(envelope: Uint8Array, key: Uint8Array): Uint8Array | null {
    if (envelope.length < SECRET_BOX_NONCE_BYTES + AUTHENTICATOR_BYTES) return null;
    const nonce = envelope.subarray(0, SECRET_BOX_NONCE_BYTES);
    return sodium.openSecretBox(envelope.subarray(SECRET_BOX_NONCE_BYTES), nonce, key);
}
