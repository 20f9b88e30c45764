import { useRouter } from 'expo-router';
import { useAuth } from '@/auth/AuthContext';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { useCustomServerName } from '@/hooks/account/useCustomServerName';
import { useJorviAction } from '@/hooks/useJorviAction';
import { t } from '@/text/t';
import { useAskBeforeLogout, useIsAccountEmpty } from './useAskBeforeLogout';

/** The settings of somebody who has no computer yet. */
export function OnboardingSettings() {
    const { logout } = useAuth();
    const router = useRouter();
    const server = useCustomServerName();
    const isEmpty = useIsAccountEmpty();
    // The relay is told first, which may take its time.
    const [isLeaving, leave] = useJorviAction(logout);

    const ask = useAskBeforeLogout();
    const startOver = () =>
        ask(
            {
                title: t('onboarding.logoutConfirmTitle'),
                body: t('onboarding.logoutConfirmBody'),
                confirmText: t('common.logout'),
            },
            leave,
        );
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
