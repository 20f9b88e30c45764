/*
 * Puts a header above one list that mixes feed items with the groups of users from
 * useFriendGroups. The list appears once both the feed and the friends are loaded and some group
 * has an entry; otherwise a busy or an empty notice stands in its place. The update banner shows
 * in each of these cases.
 */
import { router } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { UpdateBanner } from '@/components/home/HomeListHeader';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { HeaderBackButton } from '@/components/kit/header/createHeader';
import { Header } from '@/components/kit/header/Header';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { GroupedList, type RowGroup } from '@/components/kit/list/GroupedList';
import { PageNotice } from '@/components/kit/PageNotice';
import { Text } from '@/components/kit/Text';
import { useIsSidebarShown } from '@/components/shell/useIsSidebarShown';
import { Typography } from '@/constants/Typography';
import { useFeedItems, useFeedLoaded, useFriendsLoaded } from '@/sync/storage/hooks/peopleHooks';
import { trackFriendsProfileView, trackFriendsSearch } from '@/sync/track';
import { t } from '@/text/t';
import type { FeedItem } from '@/wire/feed';
import type { UserProfile } from '@/wire/users';
import { EmptyTray } from './EmptyTray';
import { FeedItemCard } from './FeedItemCard';
import { openUser } from './openUser';
import { UserCard } from './UserCard';
import { useFriendGroups } from './useFriendGroups';

/** What concerns the user from outside their sessions. */
export function Inbox() {
    return (
        <View style={styles.page}>
            <InboxHeader />
            <InboxView />
        </View>
    );
}

/**
 * The back button is left out while the sidebar shows, and the button for adding a friend appears
 * only on a tablet. Both hooks run on each render, since only their results choose between the
 * ends.
 */
function InboxHeader() {
    const { tint } = useUnistyles().theme.colors.header;
    const search = () => {
        trackFriendsSearch();
        router.navigate('/friends/search');
    };
    const addFriend = () => <HeaderButton icon="person-add-outline" label={t('friends.addFriend')} onPress={search} />;
    const back = () => <HeaderBackButton tintColor={tint} onPress={() => router.back()} />;
    // The sidebar has a back button of its own.
    const ends = {
        headerLeft: useIsSidebarShown() ? undefined : back,
        headerRight: useIsTablet() ? addFriend : undefined,
    };
    const title = (
        <Text role="heading" style={styles.title}>
            {t('tabs.inbox')}
        </Text>
    );
    return <Header title={title} headerTransparent headerShadowVisible={false} {...ends} />;
}

type Entry = FeedItem | UserProfile;

function InboxView() {
    // Read on its own line because a hook to the right of && would be skipped while the left side
    // is false, which breaks the order of hooks.
    const feedLoaded = useFeedLoaded();
    const isLoaded = useFriendsLoaded() && feedLoaded;
    const groups: RowGroup<Entry>[] = [{ title: t('inbox.updates'), entries: useFeedItems() }, ...useFriendGroups()];
    // Both sources must be loaded, so three feed items alone still leave the busy notice until the
    // friends arrive. This keeps groups from being added above or below rows already on show.
    if (isLoaded && groups.some(({ entries }) => entries.length > 0)) {
        return <GroupedList groups={groups} keyOf={keyOf} renderRow={drawEntry} header={<UpdateBanner />} />;
    }
    return (
        <>
            <UpdateBanner />
            {isLoaded ? (
                <PageNotice picture={<EmptyTray />} title={t('inbox.emptyTitle')} text={t('inbox.emptyDescription')} />
            ) : (
                <PageNotice isBusy />
            )}
        </>
    );
}

/**
 * Feed items and users share one list, and their ids may coincide. The prefix keeps them apart: an
 * id of 7 becomes "feed 7" or "user 7".
 */
const keyOf = (entry: Entry) => `${'body' in entry ? 'feed' : 'user'} ${entry.id}`;

/**
 * A body marks a feed item, here as in keyOf, so a user profile must not gain a field of that
 * name. The profile view is tracked only for user rows, as a feed card calls openUser itself.
 */
function drawEntry(entry: Entry, showDivider: boolean) {
    if ('body' in entry) return <FeedItemCard item={entry} showDivider={showDivider} />;
    const open = () => {
        trackFriendsProfileView();
        openUser(entry.id);
    };
    return <UserCard user={entry} showDivider={showDivider} onPress={open} />;
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1 },
    title: { ...Typography.default('semiBold'), fontSize: 16, color: theme.colors.header.tint },
}));
