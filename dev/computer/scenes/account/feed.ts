/*
 * Posts a run of numbered text items to the account's feed, with creation times one minute apart
 * that end at the present.
 */
import { count, type Scene } from '../scene';

export const feed: Scene = {
    name: 'feed',
    usage: '600',
    help: 'So many items in the inbox, the oldest first: paging ends at 500',
    run: async ({ account }, [given]) => {
        const items = count(given, 600);
        const now = Date.now();
        for (let item = 1; item <= items; item++) {
            // Of 600 items, the first is dated 599 minutes ago and the last exactly `now`.
            const createdAt = now - (items - item) * 60_000;
            account.feed.post({ kind: 'text', text: `News number ${item}` }, { createdAt });
        }
        return `${items} items`;
    },
};
