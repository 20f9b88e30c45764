import { AccountSettings } from '@/components/settings/AccountSettings';

export default function AccountSettingsScreen() {
    return <AccountSettings />;
}
