import { AgentsSettings } from '@/components/settings/AgentsSettings';

export default function AgentsSettingsScreen() {
    return <AgentsSettings />;
}
