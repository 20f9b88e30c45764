import { AppearanceSettings } from '@/components/settings/AppearanceSettings';

export default function AppearanceSettingsScreen() {
    return <AppearanceSettings />;
}
