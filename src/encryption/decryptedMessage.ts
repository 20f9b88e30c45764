/** A stored message after its content was opened. */
export interface DecryptedMessage {
    id: string;
    seq: number;
    localId: string | null;
    /** The raw record, not checked yet. Null when it does not open. */
    content: unknown;
    createdAt: number;
}
