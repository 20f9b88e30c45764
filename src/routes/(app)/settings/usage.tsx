/*
 * Puts the usage panel in a list whose content grows to the full height.
 */
import { ItemList } from '@/components/kit/list/ItemList';
import { UsagePanel } from '@/components/settings/usage/UsagePanel';

export default function UsageSettingsScreen() {
    return (
        <ItemList containerStyle={{ flexGrow: 1 }}>
            <UsagePanel />
        </ItemList>
    );
}
