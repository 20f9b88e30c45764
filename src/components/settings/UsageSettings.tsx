/*
 * Renders a PlainPage with the fixed title settings/usage and no state.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function UsageSettings() {
    return <PlainPage title="settings/usage" />;
}
