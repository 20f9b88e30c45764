import { useRouter } from 'expo-router';
import { useAuth } from '@/auth/AuthContext';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/Item';
import { ItemGroup } from '@/components/kit/ItemGroup';
import { ItemList } from '@/components/kit/ItemList';
import { useCustomServerName } from '@/hooks/account/useCustomServerName';
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { useStorage } from '@/sync/storage/storageHooks';
import { t } from '@/text/t';

/** No computer does not mean no data: the last one may have been removed, or the list of computers has not come. */
function useIsAccountEmpty(): boolean {
    return useStorage(
        ({ isDataReady, sessions, artifacts }) =>
            isDataReady && Object.keys(sessions).length === 0 && Object.keys(artifacts).length === 0,
    );
}

/** The settings of somebody who has no computer yet. */
export function OnboardingSettings() {
    const { logout } = useAuth();
    const router = useRouter();
    const server = useCustomServerName();
    const isEmpty = useIsAccountEmpty();
    // The relay is told first, which may take its time.
    const [isLeaving, leave] = useJorviAction(logout);

    const startOver = async () => {
        const isSure = await Modal.confirm(t('onboarding.logoutConfirmTitle'), t('onboarding.logoutConfirmBody'), {
            confirmText: t('common.logout'),
            destructive: true,
        });
        if (isSure) leave();
    };
    /** This device may hold the only copy of the secret key: the way to it is offered with the question. */
    const startOverWithData = () =>
        Modal.alert(t('onboarding.logoutConfirmTitle'), t('settingsAccount.logoutConfirm'), [
            { text: t('common.cancel'), style: 'cancel' },
            { text: t('settings.account'), onPress: () => router.navigate('/settings/account') },
            { text: t('common.logout'), style: 'destructive', onPress: leave },
        ]);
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
                    onPress={isEmpty ? startOver : startOverWithData}
                />
            </ItemGroup>
        </ItemList>
    );
}
