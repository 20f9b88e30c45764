/*
 * Gathers the friend lists from storage into three titled groups, in a fixed order: people who
 * asked this account, people it has asked, and friends.
 */
import type { RowGroup } from '@/components/kit/list/GroupedList';
import { useAcceptedFriends, useFriendRequests, useRequestedFriends } from '@/sync/storage/hooks/peopleHooks';
import { t } from '@/text/t';
import type { UserProfile } from '@/wire/users';

type Group = RowGroup<UserProfile>;

export function useFriendGroups(): [asking: Group, asked: Group, friends: Group] {
    return [
        { title: t('friends.pendingRequests'), entries: useFriendRequests() },
        { title: t('friends.requestPending'), entries: useRequestedFriends() },
        { title: t('friends.myFriends'), entries: useAcceptedFriends() },
    ];
}
