import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { appIdentity } from '@/platform/app/appIdentity';
import { openSystemPage } from '@/platform/system/systemPages';
import type { OpenSystemPage } from '@/platform/system/systemPages.types';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { SettingSwitch } from '../SettingSwitch';

/** Some phones lack these pages. Then nothing is said, because the person could do nothing about it. */
const offerPage: OpenSystemPage = (action, data) => openSystemPage(action, data).catch(() => {});

/** The switch only changes the setting. The engine follows the setting, and starts and stops the service. */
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
