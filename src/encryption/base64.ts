import { base64 } from '@/platform/cryptography/base64';

type Base64Variant = 'base64' | 'base64url';

/** Standard base64 is padded; base64url, which goes into links, is not. */
export function encodeBase64(bytes: Uint8Array, variant: Base64Variant = 'base64'): string {
    const letters = base64.encode(bytes);
    if (variant === 'base64url') return letters.replaceAll('+', '-').replaceAll('/', '_');
    return letters + '='.repeat((4 - (letters.length % 4)) % 4);
}

/** Reads both alphabets, with or without padding, whatever variant is named. Throws on text that is not base64. */
export function decodeBase64(text: string, _variant?: Base64Variant): Uint8Array {
    let letters = text;
    if (letters.endsWith('=')) {
        if (letters.length % 4 !== 0) throw new Error('Not base64');
        letters = letters.slice(0, letters.endsWith('==') ? -2 : -1);
    }
    if (letters.includes('-') || letters.includes('_')) {
        letters = letters.replaceAll('-', '+').replaceAll('_', '/');
    }
    return base64.decode(letters);
}
