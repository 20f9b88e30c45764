/*
 * Draws a user as one list row with picture, name and username; the picture is exported on its
 * own, so that other rows can show it at their size.
 */
import { Avatar } from '@/components/kit/avatar/Avatar';
import { Item } from '@/components/kit/list/Item';
import { getDisplayName, type UserProfile } from '@/wire/users';

interface UserCardProps {
    user: UserProfile;
    onPress?: () => void;
    showDivider?: boolean;
}

/** A user in one row. */
export function UserCard({ user, ...row }: UserCardProps) {
    return (
        <Item
            title={getDisplayName(user)}
            subtitle={`@${user.username}`}
            subtitleLines={1}
            leftElement={<UserAvatar user={user} size={40} />}
            {...row}
        />
    );
}

/**
 * With `||` instead of `??`, an empty `url` falls back to `path` as well.
 */
export function UserAvatar({ user: { id, avatar }, size }: { user: UserProfile; size: number }) {
    return <Avatar id={id} size={size} imageUrl={avatar?.url || avatar?.path} thumbhash={avatar?.thumbhash} />;
}
