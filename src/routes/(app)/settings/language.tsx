/*
 * Puts the language settings on their route, without any parameters.
 */
import { LanguageSettings } from '@/components/settings/language/LanguageSettings';

export default function LanguageSettingsScreen() {
    return <LanguageSettings />;
}
