/**
 * Seals a file into a secret box. Returns the nonce and the box in one array, which saves copying a large file, and
 * lets touches and frames have their turn meanwhile.
 */
export type FileSealer = (plain: Uint8Array, nonce: Uint8Array, key: Uint8Array) => Promise<Uint8Array<ArrayBuffer>>;
