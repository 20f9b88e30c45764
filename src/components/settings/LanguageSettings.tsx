/*
 * Renders a PlainPage with the fixed title settings/language and no state.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function LanguageSettings() {
    return <PlainPage title="settings/language" />;
}
