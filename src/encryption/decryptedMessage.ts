/** A stored message with its decrypted content. */
export interface DecryptedMessage {
    id: string;
    seq: number;
    localId: string | null;
    /** The raw record, not checked yet. Null if it cannot be decrypted. */
    content: unknown;
    createdAt: number;
}
