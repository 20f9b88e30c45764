/*
 * Shows the settings list with no inset above its content.
 */
import { SettingsView } from '@/components/settings/list/SettingsView';

export default function SettingsScreen() {
    return <SettingsView topContentInset={0} />;
}
