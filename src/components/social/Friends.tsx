/*
 * Shows the groups from useFriendGroups, and a footer while the group of friends has no entries.
 * The other groups can have rows at that time.
 */
import { GroupedList } from '@/components/kit/list/GroupedList';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { PageNotice } from '@/components/kit/PageNotice';
import { useFriendsLoaded } from '@/sync/storage/hooks/peopleHooks';
import { t } from '@/text/t';
import { openUser } from './openUser';
import { UserCard } from './UserCard';
import { useFriendGroups } from './useFriendGroups';

export function Friends() {
    const groups = useFriendGroups();
    const isLoaded = useFriendsLoaded();
    // Taken by position: the third group must stay the friends.
    const [, , friends] = groups;
    // An empty list means nobody only after loading; before that the footer shows as busy.
    const nobody = (
        <ItemGroup title={friends.title}>
            {isLoaded ? <PageNotice text={t('friends.noFriendsYet')} /> : <PageNotice isBusy />}
        </ItemGroup>
    );
    return (
        <GroupedList
            groups={groups}
            keyOf={({ id }) => id}
            renderRow={(user, showDivider) => (
                <UserCard user={user} showDivider={showDivider} onPress={() => openUser(user.id)} />
            )}
            footer={friends.entries.length === 0 ? nobody : undefined}
        />
    );
}
