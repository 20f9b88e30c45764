import { z } from 'zod';

function isBase64(text: string): boolean {
    const padding = text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0;
    // Looks for a single foreign character. With recordings of many megabytes, a pattern for the whole text could
    // overflow the stack.
    return text.length % 4 === 0 && !/[^A-Za-z0-9+/]/.test(text.slice(0, text.length - padding));
}

/** Ciphertext: standard base64 with padding, not empty. */
export const sealed = z.string().min(1).refine(isBase64, 'Not standard base64');

/** Standard base64 of a value with one of these lengths in bytes, such as a key. */
export const bytes = (...lengths: number[]) =>
    sealed.refine(
        (text) => lengths.includes(Buffer.byteLength(text, 'base64')),
        `Not ${lengths.join(' or ')} bytes in standard base64`,
    );

export const id = z.string().min(1).max(256);
export const version = z.int().nonnegative();
