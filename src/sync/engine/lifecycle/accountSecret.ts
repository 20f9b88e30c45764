import { SECRET_BYTES } from '@/constants/protocol';
import { decodeBase64 } from '@/encryption/base64';

/** Decodes the account secret, from which every key is derived. */
export function decodeAccountSecret(secret: string): Uint8Array {
    const bytes = decodeBase64(secret, 'base64url');
    if (bytes.length !== SECRET_BYTES) {
        throw new Error(`Invalid secret key length: ${bytes.length}, expected ${SECRET_BYTES}`);
    }
    return bytes;
}
