/*
 * Lists the rows that lead to the separate settings pages, all built by one helper that navigates
 * to the given route. Two things vary: the server row names the relay in its subtitle, and the
 * usage row depends on a setting.
 */
import { type Href, useRouter } from 'expo-router';
import type { IconName } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { getServerInfo, getServerUrl } from '@/sync/relay/serverConfig';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';

export function FeaturesGroup() {
    const router = useRouter();
    // Decides only whether the usage row is listed; null in its place renders nothing.
    const hasExperiments = useSetting('experiments');
    // The relay that the account uses now. A newly chosen one is used only from the next sign-in.
    const server = getServerInfo().isCustom ? getServerUrl() : t('server.usingOfficialServer');
    // Keeps the rows alike, so a new page needs just its texts, an icon and a route. Typing the
    // route as Href lets expo-router's types check it where they are generated.
    const row = (title: string, subtitle: string, icon: IconName, route: Href) => (
        <Item title={title} subtitle={subtitle} icon={<RowIcon name={icon} />} onPress={() => router.navigate(route)} />
    );
    return (
        <ItemGroup title={t('settings.features')}>
            {row(t('settings.account'), t('settings.accountSubtitle'), 'person-circle-outline', '/settings/account')}
            {row(
                t('settings.appearance'),
                t('settings.appearanceSubtitle'),
                'color-palette-outline',
                '/settings/appearance',
            )}
            {row(t('settings.voiceAssistant'), t('settings.voiceAssistantSubtitle'), 'mic-outline', '/settings/voice')}
            {row(t('settings.server'), server, 'server-outline', '/server')}
            {row('Agents', 'Connected machines and agent defaults', 'options-outline', '/settings/agents')}
            {hasExperiments
                ? row(t('settings.usage'), t('settings.usageSubtitle'), 'analytics-outline', '/settings/usage')
                : null}
        </ItemGroup>
    );
}
