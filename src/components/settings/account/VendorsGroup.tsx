/*
 * Shows one row for each connected vendor that the app knows, taken from the profile, and
 * disconnects a vendor when its row is pressed. The list is derived from the profile on each
 * render and no copy is kept, so a row goes once the profile no longer names its vendor.
 */
import { useAuth } from '@/auth/AuthContext';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { useJorviAction } from '@/hooks/useJorviAction';
import { tellFailure } from '@/modal/tellFailure';
import { useProfile } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { confirmAndDisconnectVendor } from '../services/connections';
import { VendorIcon } from '../services/VendorIcon';
import { knownVendors, VENDOR_TITLES, type Vendor } from '../services/vendors';

export function VendorsGroup() {
    const vendors = knownVendors(useProfile().connectedServices);
    // Without a vendor the group goes too, so that its title doesn't stand over nothing.
    if (vendors.length === 0) return null;
    return (
        <ItemGroup title={t('settings.connectedAccounts')}>
            {vendors.map((vendor) => (
                <VendorRow key={vendor} vendor={vendor} />
            ))}
        </ItemGroup>
    );
}

/**
 * A component of its own because useJorviAction is a hook: each vendor needs its own busy flag,
 * and hooks can't be called inside the map above.
 */
function VendorRow({ vendor, showDivider }: { vendor: Vendor; showDivider?: boolean }) {
    const { credentials } = useAuth();
    const service = VENDOR_TITLES[vendor];
    // The catch turns a failed disconnection into a message that names the service, so the
    // rejection ends here.
    const [isBusy, handleDisconnectService] = useJorviAction(() =>
        confirmAndDisconnectVendor(credentials, vendor, service).catch(() =>
            tellFailure(t('errors.disconnectServiceFailed', { service })),
        ),
    );
    return (
        <Item
            title={service}
            subtitle={t('settingsAccount.tapToDisconnect')}
            detail={t('settingsAccount.statusActive')}
            icon={<VendorIcon vendor={vendor} />}
            loading={isBusy}
            disabled={isBusy}
            showChevron={false}
            showDivider={showDivider}
            onPress={handleDisconnectService}
        />
    );
}
