import type { NewMessage, StoredMessage } from '../relayTypes';

/** The messages of one session. `seq` counts from 1 without gaps, so it is also the place in the list. */
export class Transcript {
    readonly messages: StoredMessage[] = [];
    private byLocalId = new Map<string, StoredMessage>();

    copy(): Transcript {
        const copy = new Transcript();
        copy.messages.push(...this.messages);
        copy.byLocalId = new Map(this.byLocalId);
        return copy;
    }

    /** Returns the stored message for each posted one. Posting a known `localId` again stores nothing new. */
    append(
        posted: readonly NewMessage[],
        { newId, now }: { newId(): string; now(): number },
    ): { message: StoredMessage; isNew: boolean }[] {
        return posted.map(({ content, localId = null, createdAt = now() }) => {
            const known = localId === null ? undefined : this.byLocalId.get(localId);
            if (known !== undefined) {
                return { message: known, isNew: false };
            }
            const message: StoredMessage = {
                id: newId(),
                seq: this.messages.length + 1,
                localId,
                content: { t: 'encrypted', c: content },
                createdAt,
                updatedAt: createdAt,
            };
            this.messages.push(message);
            if (localId !== null) {
                this.byLocalId.set(localId, message);
            }
            return { message, isNew: true };
        });
    }

    /** The newest messages below `seq`, in rising order; `hasMore` tells of older ones. */
    before(seq: number, limit: number): { messages: StoredMessage[]; hasMore: boolean } {
        const end = Math.min(Math.max(seq - 1, 0), this.messages.length);
        const start = Math.max(end - limit, 0);
        return { messages: this.messages.slice(start, end), hasMore: start > 0 };
    }

    /** The oldest messages above `seq`; `hasMore` tells of newer ones. */
    after(seq: number, limit: number): { messages: StoredMessage[]; hasMore: boolean } {
        const end = seq + limit;
        return { messages: this.messages.slice(seq, end), hasMore: end < this.messages.length };
    }
}
