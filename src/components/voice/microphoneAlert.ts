import { Modal } from '@/modal/Modal';
import { openAppSettings } from '@/platform/system/systemSettings';

/** Leads a person who has refused the microphone to the place where that can be changed. */
export function showMicrophonePermissionDeniedAlert(canAskAgain = false): void {
    const advice = canAskAgain
        ? 'Please grant permission when prompted.'
        : 'Please enable microphone access in your device settings.';
    Modal.alert('Microphone Access Required', `Ombrix needs access to your microphone for voice chat. ${advice}`, [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Open Settings', onPress: () => void openAppSettings().catch(() => {}) },
    ]);
}
