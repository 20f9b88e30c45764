import { log } from '@/log';
import { ownEntry } from '@/utils/values/ownEntry';
import type { FeedBody, FeedItem } from '@/wire/feed';
import type { RelayAccount } from '../../relay/relayCall';
import { fetchFeed as requestFeed } from '../../relay/resources/apiFeed';
import type { EngineContext } from '../engineContext';
import { assumeUsers } from './users';

const PAGE_SIZE = 100;
const MAX_ITEMS = 500;

/** Fetches the notices that are newer than those of the last fetch. */
export async function fetchFeed(engine: EngineContext): Promise<void> {
    if (!engine.account) return;
    try {
        log.log('📰 Fetching feed...');
        const { items, cursor } = await collectNews(engine, engine.account.credentials);
        await assumeUsers(
            engine,
            items.map(({ body }) => aboutUser(body)).filter((id) => id !== null),
        );
        const shown = items.filter((item) => isShowable(engine, item));
        engine.storage.getState().applyFeedItems(shown);
        engine.feedCursor = cursor;
        const filtered = items.length - shown.length;
        log.log(`📰 fetchFeed completed - loaded ${shown.length} compatible items (${filtered} filtered)`);
    } catch (error) {
        console.error('Failed to fetch feed:', error);
    }
}

/**
 * Fetches page after page, also past a notice that is held already: that one was pushed, and later ones may have been
 * missed.
 */
async function collectNews({ feedCursor }: EngineContext, account: RelayAccount) {
    const collected: FeedItem[] = [];
    for (let after = feedCursor; ; ) {
        const { items, hasMore, cursor = after } = await requestFeed(account, { limit: PAGE_SIZE, after });
        collected.push(...items);
        if (!hasMore || cursor === after || collected.length >= MAX_ITEMS) return { items: collected, cursor };
        after = cursor;
    }
}

function aboutUser(body: FeedBody): string | null {
    return body.kind === 'text' ? null : body.uid;
}

/** A notice about a user who cannot be looked up is not shown. */
function isShowable(engine: EngineContext, { body }: Pick<FeedItem, 'body'>): boolean {
    const userId = aboutUser(body);
    return userId === null || !!ownEntry(engine.storage.getState().users, userId);
}

/** Adds a notice that the relay has pushed. */
export async function addFeedItem(engine: EngineContext, item: FeedItem): Promise<void> {
    const userId = aboutUser(item.body);
    if (userId !== null) await assumeUsers(engine, [userId]);
    if (isShowable(engine, item)) engine.storage.getState().applyFeedItems([item]);
    else log.log(`📰 Skipping feed item ${item.id} - user ${userId} not found`);
}
