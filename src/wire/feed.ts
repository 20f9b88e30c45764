import { z } from 'zod';

export const FeedBodySchema = z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('friend_request'), uid: z.string() }),
    z.object({ kind: z.literal('friend_accepted'), uid: z.string() }),
    z.object({ kind: z.literal('text'), text: z.string() }),
]);
export type FeedBody = z.infer<typeof FeedBodySchema>;

/** A notice as the relay sends it. */
export const FeedEntrySchema = z.object({
    id: z.string(),
    body: FeedBodySchema,
    /** Of the notices with the same key only the latest stands. */
    repeatKey: z.string().nullable(),
    cursor: z.string(),
    createdAt: z.number(),
});

export type FeedItem = z.infer<typeof FeedEntrySchema> & {
    /** The higher one is the newer. */
    counter: number;
};

/** A cursor is two characters and a decimal counter. */
export function feedCursorCounter(cursor: string): number {
    return Number.parseInt(cursor.slice(2), 10);
}
