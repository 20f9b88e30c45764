/*
 * Holds the account's relationships, other looked-up users and the feed as one part of the shared
 * store. Updates read the held state through `get`, build new records or arrays from it and hand
 * them to `change`. Lookups of users go out through the engine instead.
 */
import { keepIfEqual } from '@/utils/values/keepIfEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import type { FeedItem } from '@/wire/feed';
import type { RelationshipUpdatedEvent, UserProfile } from '@/wire/users';
import { engineAccess } from '../../engineAccess';
import { mergeById, without } from '../collections';
import type { StateAccess } from '../storageState';

export interface SocialSlice {
    /** Users with any relationship to this account, open requests included. */
    friends: Record<string, UserProfile>;
    /**
     * Set by the first `applyFriends`, even if it brings an empty list, so that "no friends"
     * differs from "not loaded yet".
     */
    friendsLoaded: boolean;
    /** Other users by id; null for one that was looked up and not found. */
    users: Record<string, UserProfile | null>;
    /** Newest first. */
    feedItems: FeedItem[];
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
        feedLoaded: false,

        applyFriends: (friends) => change({ friends: mergeById(get().friends, friends), friendsLoaded: true }),
        // Either side may have caused the update, so the other user is the one whose id is not
        // this profile's. An update that ends nothing and lacks that user's profile changes
        // nothing.
        applyRelationshipUpdate: ({ fromUserId, fromUser, toUserId, toUser, action, status }) => {
            const { friends, profile } = get();
            const [otherId, other] = fromUserId === profile.id ? [toUserId, toUser] : [fromUserId, fromUser];
            if (action === 'deleted' || status === 'none') {
                if (ownEntry(friends, otherId)) change({ friends: without(friends, otherId) });
            } else if (other) {
                change({ friends: keepIfEqual(friends, { ...friends, [otherId]: other }) });
            }
        },
        // New entries win, so a null also replaces a profile held under the same id.
        applyUsers: (users) => change({ users: keepIfEqual(get().users, { ...get().users, ...users }) }),
        assumeUsers: (ids) => engineAccess().assumeUsers(ids),
        applyFeedItems: (items) => change({ feedItems: mergeFeed(get().feedItems, items), feedLoaded: true }),
    };
}

function mergeFeed(held: FeedItem[], items: readonly FeedItem[]): FeedItem[] {
    let feedItems = held;
    for (const item of items) {
        if (feedItems.some(({ id }) => id === item.id)) continue;
        // A new item takes the place of held ones with its `repeatKey`; items without a key never
        // displace others.
        const others = item.repeatKey ? feedItems.filter(({ repeatKey }) => repeatKey !== item.repeatKey) : feedItems;
        feedItems = [...others, item];
    }
    // Sorting in place is harmless here, because any added item has already made a new array.
    // Counters 5 and 3 plus a new 4 give 5, 4, 3.
    return feedItems === held ? held : feedItems.sort((first, second) => second.counter - first.counter);
}
