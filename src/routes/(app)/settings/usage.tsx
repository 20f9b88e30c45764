import { UsageSettings } from '@/components/settings/UsageSettings';

export default function UsageSettingsScreen() {
    return <UsageSettings />;
}
