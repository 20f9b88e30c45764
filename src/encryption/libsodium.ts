import { concatBytes } from '@noble/hashes/utils.js';
import { random } from '@/platform/cryptography/random';
import { sodium } from '@/platform/cryptography/sodium';
import { parseLongJson } from '@/utils/strings/parseLongJson';
import { decryptBlob, encryptBlob } from './blob';
import { toJson } from './json';
import { decodeUTF8, encodeUTF8 } from './text';

const PUBLIC_KEY_BYTES = 32;
const NONCE_BYTES = 24;

/** Box envelope: one-time public key, nonce, box. Only the recipient can open it, and nobody learns the sender. */
export function encryptBox(bytes: Uint8Array, recipientPublicKey: Uint8Array): Uint8Array {
    const sender = sodium.boxKeyPair();
    const nonce = random.bytes(NONCE_BYTES);
    return concatBytes(sender.publicKey, nonce, sodium.sealBox(bytes, nonce, recipientPublicKey, sender.privateKey));
}

/** Null if the envelope cannot be decrypted. */
export function decryptBox(envelope: Uint8Array, recipientPrivateKey: Uint8Array): Uint8Array | null {
    const sender = envelope.subarray(0, PUBLIC_KEY_BYTES);
    const nonce = envelope.subarray(PUBLIC_KEY_BYTES, PUBLIC_KEY_BYTES + NONCE_BYTES);
    return sodium.openBox(envelope.subarray(PUBLIC_KEY_BYTES + NONCE_BYTES), nonce, sender, recipientPrivateKey);
}

/** Account envelope: a blob envelope of the value's JSON text. */
export function encryptSecretBox(value: unknown, key: Uint8Array): Uint8Array {
    return encryptBlob(encodeUTF8(toJson(value)), key);
}

/** Null if the envelope cannot be decrypted or does not contain JSON. */
export function decryptSecretBox(envelope: Uint8Array, key: Uint8Array): unknown {
    const bytes = decryptBlob(envelope, key);
    if (!bytes) return null;
    try {
        return parseLongJson(decodeUTF8(bytes));
    } catch {
        return null;
    }
}
