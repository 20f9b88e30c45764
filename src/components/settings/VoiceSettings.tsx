/*
 * Renders a PlainPage with the fixed title settings/voice and no state.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function VoiceSettings() {
    return <PlainPage title="settings/voice" />;
}
