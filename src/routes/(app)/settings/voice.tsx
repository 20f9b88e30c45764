import { VoiceSettings } from '@/components/settings/VoiceSettings';

export default function VoiceSettingsScreen() {
    return <VoiceSettings />;
}
