/*
 * Draws the page of one user from the state that `useUserProfile` holds. It waits while the user
 * is undefined, shows a notice for null, and otherwise lists a card, the actions that fit the
 * relation, and a link to GitHub. `relationActions` decides which rows appear, the hook's
 * `actions` decide what a press does, and `kind` joins the two. When an action brings back a
 * changed user, the hook's state changes and the rows follow from the new status.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { PageNotice } from '@/components/kit/PageNotice';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { openExternalUrl } from '@/platform/system/externalUrl';
import { t } from '@/text/t';
import { breaksAddress } from '@/utils/addresses/breaksAddress';
import { getDisplayName, type UserProfile as User } from '@/wire/users';
import { relationActions } from './relationActions';
import { useUserProfile } from './useUserProfile';

export function UserProfile({ id }: { id: string }) {
    const { user, actions } = useUserProfile(id);
    // Undefined and null must stay apart: undefined is a load without an answer yet, null is a
    // finished load without a user.
    if (user === undefined) return <PageNotice isBusy />;
    if (user === null) return <PageNotice text={t('errors.userNotFound')} />;
    return (
        <ItemList>
            <ItemGroup>
                <ProfileCard user={user} />
            </ItemGroup>
            <ItemGroup>
                {relationActions[user.status].map(({ kind, title, icon, color }) => {
                    // For `pending`, accepting runs `request` and denying runs `removal`. Each has
                    // its own busy flag, so only the row that was pressed shows that it is
                    // loading.
                    const [isBusy, run] = actions[kind];
                    return (
                        <Item
                            key={title}
                            title={t(title)}
                            icon={<Icon name={icon} size={29} style={{ color }} />}
                            showChevron={false}
                            loading={isBusy}
                            onPress={run}
                        />
                    );
                })}
            </ItemGroup>
            <ItemGroup>
                <Item
                    title={t('settings.github')}
                    detail={`@${user.username}`}
                    icon={<Icon name="logo-github" size={29} />}
                    onPress={() => openGithubPage(user.username)}
                />
            </ItemGroup>
        </ItemList>
    );
}

function openGithubPage(username: string): void {
    // A username that `breaksAddress` turns down opens nothing.
    if (breaksAddress(username)) return;
    // The empty `catch` keeps a failed opening from becoming an unhandled rejection.
    openExternalUrl(`https://github.com/${encodeURIComponent(username)}`).catch(() => {});
}

/**
 * Name, username and bio end after 3, 2 and 12 lines, which keeps a long text from pushing the
 * action rows far down the page.
 */
function ProfileCard({ user }: { user: User }) {
    return (
        <View style={styles.card}>
            <Avatar id={user.id} size={90} imageUrl={user.avatar?.url} thumbhash={user.avatar?.thumbhash} />
            <Text role="heading" numberOfLines={3} style={styles.name}>
                {getDisplayName(user)}
            </Text>
            <Text numberOfLines={2} style={styles.username}>{`@${user.username}`}</Text>
            {user.bio ? (
                <Text numberOfLines={12} style={styles.bio}>
                    {user.bio}
                </Text>
            ) : null}
            {user.status === 'friend' ? (
                <View style={styles.badge}>
                    <Icon name="checkmark-circle" size={16} style={styles.green} />
                    <Text style={[styles.badgeText, styles.green]}>{t('friends.alreadyFriends')}</Text>
                </View>
            ) : null}
        </View>
    );
}

/**
 * The background of `badge` is a fixed colour: 52, 199, 89 is #34C759, the green of the accept
 * action, at 12 % opacity. It does not follow the theme, while the icon and text on it do.
 */
const styles = StyleSheet.create((theme) => ({
    card: { alignItems: 'center', gap: 4, padding: 24 },
    name: {
        ...Typography.default('semiBold'),
        marginTop: 12,
        fontSize: 24,
        textAlign: 'center',
        color: theme.colors.text,
    },
    username: { fontSize: 16, color: theme.colors.textSecondary },
    bio: { marginTop: 8, fontSize: 15, lineHeight: 21, textAlign: 'center', color: theme.colors.text },
    badge: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 6,
        marginTop: 12,
        paddingHorizontal: 12,
        paddingVertical: 6,
        borderRadius: 16,
        backgroundColor: 'rgba(52, 199, 89, 0.12)',
    },
    badgeText: { ...Typography.default('semiBold'), fontSize: 13 },
    green: { color: theme.colors.success },
}));
