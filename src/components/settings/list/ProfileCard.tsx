/*
 * Heads the settings with the person's avatar, name and bio, or with the brand logo when there is
 * no first name. The profile is read once in ProfileCard and passed down to Person.
 */
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useProfile } from '@/sync/storage/hooks/accountHooks';
import { getAvatarUrl, getBio, getDisplayName, type Profile } from '@/sync/storage/profile';
import { SettingsBrandLogo } from './SettingsBrandLogo';

export function ProfileCard() {
    const profile = useProfile();
    const { colors } = useUnistyles().theme;
    // The first name alone decides. A profile that has a picture or a bio but no first name still
    // gets the logo.
    return (
        <ItemGroup containerStyle={styles.card}>
            {profile.firstName ? <Person profile={profile} /> : <SettingsBrandLogo color={colors.text} />}
        </ItemGroup>
    );
}

function Person({ profile }: { profile: Profile }) {
    // May be missing. The choice below ends in null and not in the value itself, because React
    // Native accepts strings only inside a Text component.
    const bio = getBio(profile);
    return (
        <>
            <Avatar id={profile.id} size={90} imageUrl={getAvatarUrl(profile)} thumbhash={profile.avatar?.thumbhash} />
            <Text numberOfLines={scaledLines(2)} style={styles.name}>
                {getDisplayName(profile)}
            </Text>
            {bio ? (
                <Text numberOfLines={scaledLines(5)} style={styles.bio}>
                    {bio}
                </Text>
            ) : null}
        </>
    );
}

/**
 * Takes the theme as an argument, so the text colors follow a change between light and dark.
 */
const styles = StyleSheet.create((theme) => ({
    card: { alignItems: 'center', paddingVertical: 24, paddingHorizontal: 16 },
    name: {
        ...Typography.default('semiBold'),
        marginTop: 12,
        fontSize: 20,
        textAlign: 'center',
        color: theme.colors.text,
    },
    bio: { marginTop: 4, fontSize: 14, lineHeight: 20, textAlign: 'center', color: theme.colors.textSecondary },
}));
