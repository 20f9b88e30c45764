/*
 * Puts the appearance settings on their route, without any parameters.
 */
import { AppearanceSettings } from '@/components/settings/appearance/AppearanceSettings';

export default function AppearanceSettingsScreen() {
    return <AppearanceSettings />;
}
