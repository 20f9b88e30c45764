const encoder = new TextEncoder();
let decoder: TextDecoder | null = null;

export function encodeUTF8(text: string): Uint8Array {
    return encoder.encode(text);
}

/**
 * Bytes that are not UTF-8 become replacement characters. A leading byte order mark is kept, so that a text comes back
 * unchanged.
 */
export function decodeUTF8(bytes: Uint8Array): string {
    // Made on first use: on the phone the class comes from Expo's runtime, not from the engine.
    decoder ??= new TextDecoder('utf-8', { ignoreBOM: true });
    return decoder.decode(bytes);
}

/** Null for bytes that are not UTF-8. A leading byte order mark stays here too. */
export function decodeStrictUTF8(bytes: Uint8Array): string | null {
    try {
        return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
    } catch {
        return null;
    }
}
