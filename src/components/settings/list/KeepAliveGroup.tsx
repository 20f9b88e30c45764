import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { appIdentity } from '@/platform/app/appIdentity';
import { openSystemPage } from '@/platform/system/systemPages';
import type { OpenSystemPage } from '@/platform/system/systemPages.types';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { SettingSwitch } from '../SettingSwitch';

/** Some makers leave these pages out, and there is nothing that the person could do about it. */
const offerPage: OpenSystemPage = (action, data) => openSystemPage(action, data).catch(() => {});

/** The engine starts and stops the service by the setting. */
export function KeepAliveGroup() {
    return (
        <ItemGroup title={t('keepAlive.groupTitle')} footer={t('keepAlive.footer')}>
            <SettingSwitch
                setting="keepAliveInBackground"
                title={t('keepAlive.title')}
                subtitle={t('keepAlive.subtitle')}
                icon="pulse-outline"
            />
            <Item
                title={t('keepAlive.batteryTitle')}
                subtitle={t('keepAlive.batterySubtitle')}
                subtitleLines={0}
                icon={<RowIcon name="battery-charging-outline" />}
                onPress={() => offerPage('IGNORE_BATTERY_OPTIMIZATION_SETTINGS')}
            />
            <Item
                title={t('keepAlive.autostartTitle')}
                subtitle={t('keepAlive.autostartSubtitle')}
                subtitleLines={0}
                icon={<RowIcon name="power-outline" />}
                onPress={() => offerPage('APPLICATION_DETAILS_SETTINGS', `package:${appIdentity.applicationId}`)}
            />
        </ItemGroup>
    );
}
