/*
 * Lists the two things that can be changed before a computer is linked: the server, and the
 * account itself by starting over. The rows only show state and pass presses on; the hooks hold
 * the server name, the emptiness of the account and the progress of leaving.
 */
import { useRouter } from 'expo-router';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { useCustomServerName } from '@/hooks/account/useCustomServerName';
import { t } from '@/text/t';
import { useIsAccountEmpty, useStartOver } from './useAskBeforeLogout';

/** The settings of somebody who has no computer yet. */
export function OnboardingSettings() {
    const router = useRouter();
    const server = useCustomServerName();
    // Only decides whether the footer explains the logout; the row itself is there either way.
    const isEmpty = useIsAccountEmpty();
    // The flag shows the row as loading while `startOver` is under way.
    const [isLeaving, startOver] = useStartOver();
    return (
        <ItemList>
            <ItemGroup>
                <Item
                    title={t('onboarding.settingsServer')}
                    detail={server ?? t('onboarding.settingsServerDefault')}
                    icon={<Icon name="server-outline" size={24} />}
                    onPress={() => router.navigate('/server')}
                />
            </ItemGroup>
            <ItemGroup footer={isEmpty ? t('onboarding.logoutFooter') : undefined}>
                <Item
                    destructive
                    title={t('onboarding.logoutStartOver')}
                    icon={<Icon name="log-out-outline" size={24} />}
                    showChevron={false}
                    loading={isLeaving}
                    onPress={startOver}
                />
            </ItemGroup>
        </ItemList>
    );
}
