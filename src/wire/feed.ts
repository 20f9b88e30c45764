import { z } from 'zod';
import { nullableText, number, text } from './fields';

const FeedBodySchema = z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('friend_request'), uid: text }),
    z.object({ kind: z.literal('friend_accepted'), uid: text }),
    z.object({ kind: z.literal('text'), text }),
]);
export type FeedBody = z.infer<typeof FeedBodySchema>;

/** A notice as the relay sends it. */
export const FeedEntrySchema = z.object({
    id: text,
    body: FeedBodySchema,
    /** Of all notices with the same key only the latest is shown. */
    repeatKey: nullableText,
    cursor: text,
    createdAt: number,
});

export type FeedItem = z.infer<typeof FeedEntrySchema> & {
    /** The notice with the higher counter is the newer one. */
    counter: number;
};

/** A cursor is two characters and a decimal counter. */
export function feedCursorCounter(cursor: string): number {
    return Number.parseInt(cursor.slice(2), 10);
}
