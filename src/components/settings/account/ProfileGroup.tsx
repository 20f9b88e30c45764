/*
 * Shows the name and the GitHub account from the stored profile, and lets the user disconnect
 * GitHub by pressing its row. Each row appears only if the profile has its value, and a profile
 * without name, login and avatar leaves out the group.
 */
import { Image } from 'expo-image';
import { useAuth } from '@/auth/AuthContext';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { useJorviAction } from '@/hooks/useJorviAction';
import { useProfile } from '@/sync/storage/hooks/accountHooks';
import { getDisplayName, type ImageRef } from '@/sync/storage/profile';
import { t } from '@/text/t';
import { isPictureAddress } from '@/utils/addresses/isPictureAddress';
import { thumbhashPlaceholder } from '@/utils/thumbhash';
import { RowIcon } from '../RowIcon';
import { confirmAndDisconnectGitHub } from '../services/connections';

export function ProfileGroup() {
    const { credentials } = useAuth();
    const profile = useProfile();
    // The asking and the disconnecting form one action, so the row needs no dialog of its own. The
    // credentials are those of the latest render.
    const [isDisconnecting, disconnect] = useJorviAction(() => confirmAndDisconnectGitHub(credentials));
    const name = getDisplayName(profile);
    // Undefined while no GitHub account is connected, which also removes the row for
    // disconnecting.
    const login = profile.github?.login;
    if (!name && !login && !profile.avatar) return null;
    return (
        <ItemGroup title={t('settingsAccount.profile')}>
            {name ? <Item title={t('settingsAccount.name')} detail={name} /> : null}
            {login ? (
                <Item
                    title={t('settingsAccount.github')}
                    subtitle={t('settingsAccount.tapToDisconnect')}
                    detail={`@${login}`}
                    icon={<GitHubPicture avatar={profile.avatar} />}
                    loading={isDisconnecting}
                    showChevron={false}
                    onPress={disconnect}
                />
            ) : null}
        </ItemGroup>
    );
}

/**
 * The GitHub logo stands in when there is no avatar or its address does not pass isPictureAddress,
 * so such an address never reaches the image loader. The label is empty because the row's title
 * already says what the picture belongs to.
 */
function GitHubPicture({ avatar }: { avatar: ImageRef | null }) {
    if (!avatar || !isPictureAddress(avatar.url)) return <RowIcon name="logo-github" tone="quiet" />;
    return (
        <Image
            source={avatar.url}
            accessibilityLabel=""
            placeholder={thumbhashPlaceholder(avatar.thumbhash)}
            contentFit="cover"
            transition={200}
            cachePolicy="memory-disk"
            style={{ width: 30, height: 30, borderRadius: 15 }}
        />
    );
}
