/*
 * Puts the account settings on their route, without any parameters.
 */
import { AccountSettings } from '@/components/settings/account/AccountSettings';

export default function AccountSettingsScreen() {
    return <AccountSettings />;
}
