/*
 * Shows whether the user is signed in, the two ids of the account, and a row that links another
 * device by scanning. The ids come straight from `sync` at each render, with no subscription, so a
 * change to them shows only when something else renders the group.
 */
import { useAuth } from '@/auth/AuthContext';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { useConnectAccount } from '@/hooks/account/useConnectAccount';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';

export function InformationGroup() {
    const { isAuthenticated } = useAuth();
    const { connectAccount, isLoading } = useConnectAccount();
    // An empty id shows the words for "not available" instead, and copying is off so that nobody
    // copies that placeholder.
    const idRow = (title: string, id: string) => (
        <Item title={title} detail={id || t('settingsAccount.notAvailable')} copy={id !== ''} showChevron={false} />
    );
    // The linking row is disabled while `isLoading` is true, which keeps a second press from
    // starting another scan.
    return (
        <ItemGroup title={t('settingsAccount.accountInformation')}>
            <Item
                title={t('settingsAccount.status')}
                detail={
                    isAuthenticated ? t('settingsAccount.statusActive') : t('settingsAccount.statusNotAuthenticated')
                }
            />
            {idRow(t('settingsAccount.anonymousId'), sync.anonID)}
            {idRow(t('settingsAccount.publicId'), sync.serverID)}
            <Item
                title={t('settingsAccount.linkNewDevice')}
                subtitle={isLoading ? t('common.scanning') : t('settingsAccount.linkNewDeviceSubtitle')}
                icon={<RowIcon name="qr-code-outline" />}
                disabled={isLoading}
                showChevron={false}
                onPress={() => connectAccount()}
            />
        </ItemGroup>
    );
}
