import type { AesGcmKey } from '@/platform/cryptography/aesGcm.types';
import { decodeUTF8, encodeUTF8 } from './text';

export function encryptAESGCMString(text: string, key: AesGcmKey): Promise<Uint8Array> {
    return key.seal(encodeUTF8(text));
}

/** The text without white space at its ends. Rejects when the bytes do not open. */
export async function decryptAESGCMString(sealed: Uint8Array, key: AesGcmKey): Promise<string> {
    return decodeUTF8(await key.open(sealed)).trim();
}
