import type { AesGcmKey } from '@/platform/cryptography/aesGcm.types';
import { decodeUTF8, encodeUTF8 } from './text';

export function encryptAESGCMString(text: string, key: AesGcmKey): Promise<Uint8Array> {
    return key.seal(encodeUTF8(text));
}

/** Decrypts a text and removes the white space at its ends. Rejects if the bytes cannot be decrypted. */
export async function decryptAESGCMString(sealed: Uint8Array, key: AesGcmKey): Promise<string> {
    return decodeUTF8(await key.open(sealed)).trim();
}
