/*
 * Draws one search hit as two separate press areas: the left one opens the user's page, the right
 * one asks for friendship. The status picks the button's label and also decides whether it can be
 * pressed. The work behind `onAddFriend` belongs to the parent, which reports it back through
 * `isProcessing` and a changed `user`; nothing is kept here.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { primaryColors } from '@/components/kit/buttons/primaryColors';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { getDisplayName, type UserProfile } from '@/wire/users';
import { openUser } from './openUser';
import { UserAvatar } from './UserCard';

interface UserSearchResultProps {
    user: UserProfile;
    onAddFriend: () => void;
    /**
     * While true, a spinner replaces the label and the button is disabled, so a second press
     * cannot start the same request again.
     */
    isProcessing?: boolean;
    showDivider?: boolean;
}

/**
 * `none` and `rejected` share a text because both allow a new request. The other three only tell
 * how things stand.
 */
const buttonTexts = {
    none: 'friends.addFriend',
    rejected: 'friends.addFriend',
    pending: 'friends.requestPending',
    requested: 'friends.requestSent',
    friend: 'friends.alreadyFriends',
} as const;

export function UserSearchResult({ user, onAddFriend, isProcessing = false, showDivider }: UserSearchResultProps) {
    // The spinner takes its colour as a prop, so the theme is needed here and not only in the
    // styles.
    const { tint } = primaryColors(useUnistyles().theme);
    // Also the accessible name, so the button keeps its name while the spinner, which has no
    // label, stands in for the text.
    const label = t(buttonTexts[user.status]);
    // A `pending` user can be accepted, but not with this button: that choice is on the user's
    // page, next to denying.
    const canAdd = user.status === 'none' || user.status === 'rejected';
    return (
        <View style={[styles.card, showDivider && styles.divider]}>
            <Pressable role="button" style={styles.user} onPress={() => openUser(user.id)}>
                <UserAvatar user={user} size={48} />
                <View style={styles.names}>
                    <Text numberOfLines={1} style={styles.name}>
                        {getDisplayName(user)}
                    </Text>
                    <Text numberOfLines={1} style={styles.username}>{`@${user.username}`}</Text>
                </View>
            </Pressable>
            <Pressable
                role="button"
                aria-label={label}
                aria-busy={isProcessing}
                disabled={!canAdd || isProcessing}
                style={[styles.button, canAdd && styles.offered]}
                onPress={onAddFriend}
            >
                {isProcessing ? (
                    <Spinner label={null} color={canAdd ? tint : undefined} />
                ) : (
                    <Text style={[styles.buttonText, canAdd && styles.offeredText]}>{label}</Text>
                )}
            </Pressable>
        </View>
    );
}

/**
 * `maxWidth` leaves at least 58 % of the row to the user when a translated label is long. The
 * radius of 22 is half of `minHeight`, which makes the ends of the button round.
 */
const styles = StyleSheet.create((theme) => ({
    card: { flexDirection: 'row', alignItems: 'center', paddingRight: 16 },
    divider: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: theme.colors.divider },
    user: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, padding: 16 },
    names: { flex: 1, gap: 2 },
    name: { ...Typography.default('semiBold'), fontSize: 16, color: theme.colors.text },
    username: { fontSize: 14, color: theme.colors.textSecondary },
    button: {
        minWidth: 100,
        maxWidth: '42%',
        minHeight: 44,
        paddingHorizontal: 14,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 22,
        backgroundColor: theme.colors.surfaceHighest,
    },
    offered: { backgroundColor: primaryColors(theme).background },
    buttonText: {
        ...Typography.default('semiBold'),
        fontSize: 14,
        textAlign: 'center',
        color: theme.colors.textSecondary,
    },
    offeredText: { color: primaryColors(theme).tint },
}));
