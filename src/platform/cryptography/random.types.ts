export interface Random {
    /** Bytes from the platform's secure source. */
    bytes(length: number): Uint8Array;
    /** A random UUID, version 4, in lower case. */
    uuid(): string;
}
