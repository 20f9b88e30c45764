import { z } from 'zod';
import { flag, nullableText, number, text } from './fields';

export const FeedBodySchema = z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('friend_request'), uid: text }),
    z.object({ kind: z.literal('friend_accepted'), uid: text }),
    z.object({ kind: z.literal('text'), text }),
]);
export type FeedBody = z.infer<typeof FeedBodySchema>;

export const FeedResponseSchema = z.object({
    items: z.array(
        z.object({
            id: text,
            body: FeedBodySchema,
            /** Items with the same key replace each other. */
            repeatKey: nullableText,
            cursor: text,
            createdAt: number,
        }),
    ),
    hasMore: flag,
});

export type FeedItem = z.infer<typeof FeedResponseSchema>['items'][number] & {
    /** Grows with every item. */
    counter: number;
};

/** A cursor is two characters and the item's counter. */
export function feedCounter(cursor: string): number {
    return Number.parseInt(cursor.slice(2), 10);
}
