/*
 * Renders a PlainPage with the fixed title settings/appearance and no state.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function AppearanceSettings() {
    return <PlainPage title="settings/appearance" />;
}
