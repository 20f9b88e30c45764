/*
 * Gathers the settings for how sessions and tool output are displayed. The first row steps through
 * the ways to group the session list, and the rest are switches that get the name of their setting
 * and handle it themselves. The name of a setting and the key of its text do not always match:
 * `showFlavorIcons`, for example, is labelled with the text for harness icons in the session list.
 * The setting's name is what ties a switch to its stored value.
 */
import { groupingLabel } from '@/components/home/groupingLabel';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { SettingSwitch } from '../SettingSwitch';
import { ValueItem } from '../ValueItem';

/**
 * Maps each grouping to the one that follows it, in a ring: from 'machine' to 'flat', then
 * 'project', then 'machine' again, so three presses lead back to the start. A new grouping must be
 * linked in on both sides, as a key and as the value of another entry, or presses would never
 * reach it.
 */
const NEXT_GROUPING = { machine: 'flat', flat: 'project', project: 'machine' } as const;

export function DisplayGroup() {
    // Indexes NEXT_GROUPING directly, without normalizing, so its type must stay within the keys
    // of that map.
    const [grouping, setGrouping] = useSettingMutable('sessionListGrouping');
    return (
        <ItemGroup title={t('settingsAppearance.display')} footer={t('settingsAppearance.displayDescription')}>
            <ValueItem
                title={t('sessionsFilter.groupingTitle')}
                detail={groupingLabel(grouping)}
                icon={<RowIcon name="list-outline" />}
                onPress={() => setGrouping(NEXT_GROUPING[grouping])}
            />
            <SettingSwitch
                setting="compactToolCalls"
                title={t('settingsAppearance.compactToolCalls')}
                subtitle={t('settingsAppearance.compactToolCallsDescription')}
                icon="contract-outline"
            />
            <SettingSwitch
                setting="fileDiffsSidebar"
                title={t('settingsAppearance.fileDiffsSidebar')}
                subtitle={t('settingsAppearance.fileDiffsSidebarSubtitle')}
                icon="git-compare-outline"
            />
            <SettingSwitch
                setting="groupToolCalls"
                title={t('settingsFeatures.groupToolCalls')}
                subtitle={t('settingsFeatures.groupToolCallsSubtitle')}
                icon="layers-outline"
            />
            <SettingSwitch
                setting="showLineNumbersInToolViews"
                title={t('settingsAppearance.showLineNumbersInToolViews')}
                subtitle={t('settingsAppearance.showLineNumbersInToolViewsDescription')}
                icon="code-slash-outline"
            />
            <SettingSwitch
                setting="showHarnessIconInSessionHeader"
                title={t('settingsAppearance.showHarnessIconInSessionHeader')}
                subtitle={t('settingsAppearance.showHarnessIconInSessionHeaderDescription')}
                icon="browsers-outline"
            />
            <SettingSwitch
                setting="showFlavorIcons"
                title={t('settingsAppearance.showHarnessIconsInSessionList')}
                subtitle={t('settingsAppearance.showHarnessIconsInSessionListDescription')}
                icon="apps-outline"
            />
        </ItemGroup>
    );
}
