import { Linking } from 'react-native';

/** Opens the app's page in the system's settings, where the person can change what was refused. */
export function openAppSettings(): void {
    Linking.openSettings().catch((error: unknown) => console.warn('No settings page:', error));
}
