/*
 * Renders a PlainPage with the fixed title settings/connect/claude and no state.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function ConnectClaude() {
    return <PlainPage title="settings/connect/claude" />;
}
