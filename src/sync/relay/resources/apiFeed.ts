import { z } from 'zod';
import { log } from '@/log';
import { fieldsOf, textOrEmpty } from '@/utils/values/fields';
import { FeedEntrySchema, type FeedItem, feedCursorCounter } from '@/wire/feed';
import { readRecord } from '@/wire/readRecord';
import { callRelay, type RelayAccount } from '../relayCall';
import { getServerUrl } from '../serverConfig';

const FeedResponseSchema = z.object({ items: z.array(FeedEntrySchema), hasMore: z.boolean() });

interface FeedPage {
    /** Without those of kinds that this app does not know yet. */
    items: FeedItem[];
    hasMore: boolean;
    /** The cursor of the page's last notice, even if that is of a kind that this app does not know. */
    cursor?: string;
}

/** A page of the account's notices. Cursors go back to the relay as they came. */
export function fetchFeed(
    account: RelayAccount,
    options: { limit?: number; before?: string; after?: string } = {},
): Promise<FeedPage> {
    const query = new URLSearchParams();
    if (options.limit) query.set('limit', String(options.limit));
    if (options.before) query.set('before', options.before);
    if (options.after) query.set('after', options.after);
    const path = query.size === 0 ? '/v1/feed' : `/v1/feed?${query}`;
    log.log(`📰 Fetching feed: ${getServerUrl()}${path}`);
    return callRelay(account, {
        path,
        failure: 'Failed to fetch feed',
        read: async (response) => {
            const answer: unknown = await response.json();
            const page = readRecord(FeedResponseSchema, answer);
            if (!page.success) {
                console.error('Failed to parse feed response:', page.error.message);
                throw new Error('Invalid feed response format');
            }
            const items = page.data.items.map((item) => ({ ...item, counter: feedCursorCounter(item.cursor) }));
            const { items: listed } = fieldsOf(answer);
            const last = Array.isArray(listed) ? fieldsOf(listed.at(-1)) : {};
            return { items, hasMore: page.data.hasMore, cursor: textOrEmpty(last.cursor) || undefined };
        },
    });
}
