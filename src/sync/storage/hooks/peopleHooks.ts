import { ownEntry } from '@/utils/values/ownEntry';
import type { FeedItem } from '@/wire/feed';
import type { UserProfile } from '@/wire/users';
import { useStorage } from './useStorage';

function useFriendsWith(status: UserProfile['status']): UserProfile[] {
    return useStorage((state) => Object.values(state.friends).filter((user) => user.status === status));
}

export function useAcceptedFriends(): UserProfile[] {
    return useFriendsWith('friend');
}

/** Users whose friend request this account has not answered yet. */
export function useFriendRequests(): UserProfile[] {
    return useFriendsWith('pending');
}

/** Users who have not answered this account's friend request yet. */
export function useRequestedFriends(): UserProfile[] {
    return useFriendsWith('requested');
}

export function useFriendsLoaded(): boolean {
    return useStorage((state) => state.friendsLoaded);
}

/** Null for a user that does not exist, undefined for one that nobody has looked up yet. */
export function useUser(userId: string | undefined): UserProfile | null | undefined {
    return useStorage((state) => (userId ? ownEntry(state.users, userId) : undefined));
}

export function useFeedItems(): FeedItem[] {
    return useStorage((state) => state.feedItems);
}

export function useFeedLoaded(): boolean {
    return useStorage((state) => state.feedLoaded);
}
