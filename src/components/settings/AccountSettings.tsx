/*
 * Renders a PlainPage with the fixed title settings/account and no state.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function AccountSettings() {
    return <PlainPage title="settings/account" />;
}
