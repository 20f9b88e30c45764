import type { FeedBody } from '@/wire/feed';
import type { AccountContext } from '../accountContext';
import { accountRoute, Refusal, type Route, wholeNumber } from '../http/route';
import type { FeedItem } from '../relayTypes';

const DEFAULT_LIMIT = 50;
/** The app skips the first two characters of a cursor and reads the rest as a number. */
const CURSOR_PREFIX = 'f-';

export class Feed {
    /** The oldest first. */
    private items: FeedItem[] = [];
    private counter = 0;

    constructor(private context: AccountContext) {}

    /** Pushes "new-feed-post". An item with the same `repeatKey` replaces the older one. */
    post(body: FeedBody, options?: { repeatKey?: string; createdAt?: number }): FeedItem {
        this.counter += 1;
        const item: FeedItem = {
            id: this.context.newId(),
            body,
            repeatKey: options?.repeatKey ?? null,
            cursor: `${CURSOR_PREFIX}${this.counter}`,
            createdAt: options?.createdAt ?? this.context.now(),
        };
        if (item.repeatKey !== null) {
            this.items = this.items.filter(({ repeatKey }) => repeatKey !== item.repeatKey);
        }
        this.items.push(item);
        this.context.push(null, () => ({ t: 'new-feed-post', ...item }));
        return item;
    }

    list(): readonly FeedItem[] {
        return this.items;
    }
}

export const feedRoutes: Route[] = [
    accountRoute({
        method: 'GET',
        path: '/v1/feed',
        answer: ({ account, query }) => {
            const limit = wholeNumber(query, 'limit') ?? DEFAULT_LIMIT;
            const after = place(query.get('after')) ?? 0;
            const before = place(query.get('before'));
            const fitting = account.feed
                .list()
                .filter(
                    ({ cursor }) => place(cursor)! > after && place(cursor)! < (before ?? Number.POSITIVE_INFINITY),
                );
            // Without `before` the page holds the oldest items, because the app continues after the last one it got.
            // With `before` it holds the newest, which are next to that cursor.
            const items = before === undefined ? fitting.slice(0, limit) : fitting.slice(-limit);
            return { items, hasMore: fitting.length > items.length };
        },
    }),
];

function place(cursor: string | null): number | undefined {
    if (cursor === null) {
        return undefined;
    }
    if (!/^..\d+$/.test(cursor)) {
        throw new Refusal(400, 'This cursor is none of the feed');
    }
    return Number(cursor.slice(CURSOR_PREFIX.length));
}
