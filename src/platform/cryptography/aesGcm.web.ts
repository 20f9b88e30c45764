/*
 * Seals and opens bytes with the browser's WebCrypto. Importing the key fails with a clear reason
 * where the page has no `subtle`; otherwise the key is shared by both returned functions. Sealing
 * puts a fresh nonce in front of the box, and opening cuts it off again.
 */
import { AES_NONCE_BYTES, AES_TAG_BYTES } from '@/constants/protocol';
import type { ImportAesGcmKey } from './aesGcm.types';
import { random } from './random.web';

const UNAVAILABLE =
    'This page cannot open encrypted records: the browser offers AES only to pages from https or localhost.';
let hasComplained = false;

/** Callers take a failure for a record that cannot be read, so the real reason is also logged to the console, once. */
function requireSubtle(): SubtleCrypto {
    // The DOM types promise `subtle`, but on insecure pages it is undefined.
    const subtle: SubtleCrypto | undefined = globalThis.crypto?.subtle;
    if (subtle) return subtle;
    if (!hasComplained) console.error(UNAVAILABLE);
    hasComplained = true;
    throw new Error(UNAVAILABLE);
}

export const importAesGcmKey: ImportAesGcmKey = async (bytes) => {
    const subtle = requireSubtle();
    const key = await subtle.importKey('raw', bytes as BufferSource, 'AES-GCM', false, ['encrypt', 'decrypt']);
    // WebCrypto counts the tag in bits, the constant in bytes.
    const parameters = (nonce: Uint8Array) => ({
        name: 'AES-GCM',
        iv: nonce as BufferSource,
        tagLength: AES_TAG_BYTES * 8,
    });
    return {
        seal: async (plain) => {
            const nonce = random.bytes(AES_NONCE_BYTES);
            const box = await subtle.encrypt(parameters(nonce), key, plain as BufferSource);
            // The box already ends with the tag, so only the nonce has to be added.
            const sealed = new Uint8Array(AES_NONCE_BYTES + box.byteLength);
            sealed.set(nonce);
            sealed.set(new Uint8Array(box), AES_NONCE_BYTES);
            return sealed;
        },
        open: async (sealed) => {
            const nonce = sealed.subarray(0, AES_NONCE_BYTES);
            const box = sealed.subarray(AES_NONCE_BYTES) as BufferSource;
            return new Uint8Array(await subtle.decrypt(parameters(nonce), key, box));
        },
    };
};
