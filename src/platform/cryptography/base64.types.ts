/** Standard alphabet without padding, both ways. Fast enough for files of many megabytes. */
export interface Base64 {
    encode(bytes: Uint8Array): string;
    /** Throws on anything but the 64 letters, and on a length or a last letter that no encoded bytes can have. */
    decode(text: string): Uint8Array;
}
