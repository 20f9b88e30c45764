/*
 * Lays out the account page as a list of groups, from the account's information down to the
 * logout. The groups take no props: each gets its data from hooks or shared modules, so they can
 * be moved without passing anything along. The privacy and logout groups are defined here, the
 * others in files of their own.
 */
import { useAuth } from '@/auth/AuthContext';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { SwitchItem } from '@/components/kit/list/SwitchItem';
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { BackupGroups } from './BackupGroups';
import { InformationGroup } from './InformationGroup';
import { ProfileGroup } from './ProfileGroup';
import { PushGroups } from './PushGroups';
import { VendorsGroup } from './VendorsGroup';

export function AccountSettings() {
    return (
        <ItemList>
            <InformationGroup />
            <ProfileGroup />
            <VendorsGroup />
            <BackupGroups />
            <PrivacyGroup />
            <PushGroups />
            <LogoutGroup />
        </ItemList>
    );
}

/**
 * The setting stores the refusal while the switch shows the consent, so the value is turned round
 * both ways. A stored false shows the switch as on, and switching it off stores true.
 */
function PrivacyGroup() {
    const [isOptedOut, setOptedOut] = useSettingMutable('analyticsOptOut');
    return (
        <ItemGroup title={t('settingsAccount.privacy')} footer={t('settingsAccount.privacyDescription')}>
            <SwitchItem
                title={t('settingsAccount.analytics')}
                subtitle={isOptedOut ? t('settingsAccount.analyticsDisabled') : t('settingsAccount.analyticsEnabled')}
                icon={<RowIcon name="stats-chart-outline" />}
                value={!isOptedOut}
                onValueChange={(isOn) => setOptedOut(!isOn)}
            />
        </ItemGroup>
    );
}

function LogoutGroup() {
    const { logout } = useAuth();
    // The logout tells the relay first, which may take a while.
    const [isLeaving, leave] = useJorviAction(logout);
    // The logout starts only after the user has agreed in the dialog. Declining it changes
    // nothing. The row's loading state belongs to `leave`, so it does not show while the dialog is
    // still waiting for an answer.
    const handleLogout = async () => {
        const options = { confirmText: t('common.logout'), destructive: true };
        if (await Modal.confirm(t('common.logout'), t('settingsAccount.logoutConfirm'), options)) leave();
    };
    return (
        <ItemGroup title={t('settingsAccount.dangerZone')}>
            <Item
                destructive
                title={t('settingsAccount.logout')}
                subtitle={t('settingsAccount.logoutSubtitle')}
                icon={<RowIcon name="log-out-outline" tone="danger" />}
                loading={isLeaving}
                showChevron={false}
                onPress={handleLogout}
            />
        </ItemGroup>
    );
}
