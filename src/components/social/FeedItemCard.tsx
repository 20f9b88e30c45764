/*
 * Turns one feed item into a list row with its age as the subtitle. A text item becomes a notice
 * that cannot be pressed. Other kinds concern a user, whose profile gives the name and picture,
 * and a press calls openUser.
 */
import { StyleSheet } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { useAgingText } from '@/hooks/useAgingText';
import { formatRelativeTime } from '@/sync/sessions/lastSeen';
import { useUser } from '@/sync/storage/hooks/peopleHooks';
import { t } from '@/text/t';
import type { FeedItem } from '@/wire/feed';
import { openUser } from './openUser';

/** More than fits into a row, but short enough to be laid out quickly. */
const LONGEST_NOTICE = 1_000;
/** More lines than other rows have, because no page shows the rest of a notice. */
const NOTICE_LINES = 12;

export function FeedItemCard({ item: { body, createdAt }, showDivider }: { item: FeedItem; showDivider?: boolean }) {
    // Hooks must run for each kind, so a text item passes undefined here and returns only after
    // both hooks.
    const user = useUser(body.kind === 'text' ? undefined : body.uid);
    const row = { subtitle: useAgingText(() => formatRelativeTime(createdAt)), showDivider };
    if (body.kind === 'text') {
        const icon = <Icon name="information-circle" size={20} style={styles.quiet} />;
        return <Item {...row} title={body.text.slice(0, LONGEST_NOTICE)} titleLines={NOTICE_LINES} icon={icon} />;
    }
    // An empty first name falls through to the username. While the user is unknown there is no
    // name, and the generic wording is used.
    const name = user?.firstName || user?.username;
    // Whatever is not a friend request is drawn as an accepted one, so a further kind needs its
    // own branch.
    const [title, icon] =
        body.kind === 'friend_request'
            ? [
                  name ? t('feed.friendRequestFrom', { name }) : t('feed.friendRequestGeneric'),
                  <Icon key="icon" name="person" size={20} style={styles.quiet} />,
              ]
            : [
                  name ? t('feed.friendAccepted', { name }) : t('feed.friendAcceptedGeneric'),
                  <Icon key="icon" name="checkmark-circle" size={20} style={styles.accepted} />,
              ];
    const picture = user?.avatar ? <Avatar id={user.id} size={40} imageUrl={user.avatar.url} /> : icon;
    return <Item {...row} title={title} titleLines={2} leftElement={picture} onPress={() => openUser(body.uid)} />;
}

const styles = StyleSheet.create((theme) => ({
    quiet: { color: theme.colors.textSecondary },
    accepted: { color: theme.colors.status.connected },
}));
