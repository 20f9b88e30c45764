/*
 * Puts the agents' settings on their route, without any parameters.
 */
import { AgentsSettings } from '@/components/settings/agents/AgentsSettings';

export default function AgentsSettingsScreen() {
    return <AgentsSettings />;
}
