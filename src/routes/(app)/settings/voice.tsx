/*
 * Puts the voice settings on their route, without any parameters.
 */
import { VoiceSettings } from '@/components/settings/voice/VoiceSettings';

export default function VoiceSettingsScreen() {
    return <VoiceSettings />;
}
