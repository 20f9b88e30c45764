/*
 * Renders a PlainPage with the fixed title settings/agents and no state.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function AgentsSettings() {
    return <PlainPage title="settings/agents" />;
}
