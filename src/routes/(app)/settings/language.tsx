import { LanguageSettings } from '@/components/settings/LanguageSettings';

export default function LanguageSettingsScreen() {
    return <LanguageSettings />;
}
