import { decodeBase64 } from '@/encryption/base64';
import { decodeUTF8 } from '@/encryption/text';

/** Reads the account's id from the access token. The token's signature is not checked, which is the relay's task. */
export function parseToken(token: string): string {
    const parts = token.split('.');
    if (parts.length !== 3 || parts.some((part) => part === '')) {
        throw new Error('Invalid token format: expected "header.payload.signature" with non-empty parts');
    }
    let payload: unknown;
    try {
        payload = JSON.parse(decodeUTF8(decodeBase64(parts[1]!, 'base64url')));
    } catch (error) {
        const reason = (error instanceof Error && error.message) || 'unknown error';
        throw new Error(`Invalid token: failed to decode payload - ${reason}`);
    }
    const sub = (payload as { sub?: unknown } | null)?.sub;
    if (typeof sub !== 'string') throw new Error('Invalid token: missing or invalid sub claim');
    return sub;
}
