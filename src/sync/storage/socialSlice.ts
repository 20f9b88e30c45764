/*
 * Holds the account's relations, looked-up users and feed, and merges whatever arrives into what
 * is already held. Each method reads the current state through `get`, derives new values and hands
 * them to `change`; only `assumeUsers` passes its work on to the engine. Held objects are reused
 * where nothing differs, so that equal input does not look like a change. The feed's items and its
 * head advance together in `mergeFeed`.
 */
import { keepIfEqual } from '@/utils/keepIfEqual';
import { type FeedItem, feedCursorCounter } from '@/wire/feed';
import type { RelationshipUpdatedEvent, UserProfile } from '@/wire/users';
import { engineAccess } from '../engine/engineAccess';
import { mergeById, without } from './collections';
import type { StateAccess } from './storageState';

export interface SocialSlice {
    /** Users in any relation with this account, requests included. */
    friends: Record<string, UserProfile>;
    friendsLoaded: boolean;
    /** Other users by id; null for one that was looked up and not found. */
    users: Record<string, UserProfile | null>;
    /** Newest first. */
    feedItems: FeedItem[];
    /** Where the next fetch of the feed begins. */
    feedHead: string | null;
    feedLoaded: boolean;

    applyFriends: (friends: readonly UserProfile[]) => void;
    applyRelationshipUpdate: (update: RelationshipUpdatedEvent) => void;
    applyUsers: (users: Readonly<Record<string, UserProfile | null>>) => void;
    /** Makes sure that each of these users was looked up. */
    assumeUsers: (ids: string[]) => Promise<void>;
    applyFeedItems: (items: readonly FeedItem[]) => void;
}

export function createSocialSlice({ get, change }: StateAccess): SocialSlice {
    return {
        friends: {},
        friendsLoaded: false,
        users: {},
        feedItems: [],
        feedHead: null,
        feedLoaded: false,

        applyFriends: (friends) => change({ friends: mergeById(get().friends, friends), friendsLoaded: true }),
        applyRelationshipUpdate: ({ fromUserId, fromUser, toUserId, toUser, action, status }) => {
            const { friends, profile } = get();
            // The entry to update is the side that is not this account: if the account sent the
            // update, that is the receiver, otherwise the sender.
            const [otherId, other] = fromUserId === profile.id ? [toUserId, toUser] : [fromUserId, fromUser];
            if (action === 'deleted' || status === 'none') {
                if (friends[otherId]) change({ friends: without(friends, otherId) });
            } else if (other) {
                change({ friends: keepIfEqual(friends, { ...friends, [otherId]: other }) });
            }
        },
        // A later answer overwrites an earlier one, so a null gives way once the user is found.
        applyUsers: (users) => change({ users: keepIfEqual(get().users, { ...get().users, ...users }) }),
        assumeUsers: (ids) => engineAccess().assumeUsers(ids),
        applyFeedItems: (items) => {
            const { feedItems, feedHead } = get();
            change({ ...mergeFeed(feedItems, feedHead, items), feedLoaded: true });
        },
    };
}

/**
 * Returns the held array itself if no item is new, which lets the caller's change count as none.
 */
function mergeFeed(held: FeedItem[], heldHead: string | null, items: readonly FeedItem[]) {
    let feedItems = held;
    let feedHead = heldHead;
    for (const item of items) {
        if (!feedItems.some(({ id }) => id === item.id)) {
            // An item with a `repeatKey` takes the place of held ones with the same key; items
            // without a key never displace others.
            const others = item.repeatKey
                ? feedItems.filter(({ repeatKey }) => repeatKey !== item.repeatKey)
                : feedItems;
            feedItems = [...others, item];
        }
        // The head moves only forward, and also for items already held: with a head at 11, an item
        // with counter 9 leaves it alone.
        if (feedHead === null || item.counter > feedCursorCounter(feedHead)) feedHead = item.cursor;
    }
    // By now this is a new array, so sorting in place does not disturb the one in the state.
    if (feedItems !== held) feedItems.sort((first, second) => second.counter - first.counter);
    return { feedItems, feedHead };
}
