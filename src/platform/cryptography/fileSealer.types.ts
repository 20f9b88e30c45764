/**
 * Gives the nonce and the secret box in one array, as a large file should not be copied without need, and lets touches
 * and frames have their turn meanwhile.
 */
export type FileSealer = (plain: Uint8Array, nonce: Uint8Array, key: Uint8Array) => Promise<Uint8Array<ArrayBuffer>>;
