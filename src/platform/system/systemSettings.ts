import { Linking } from 'react-native';

/** Opens the app's page in the system's settings, where the person can change what was refused. Whether it came up. */
export async function openAppSettings(): Promise<boolean> {
    try {
        await Linking.openSettings();
        return true;
    } catch (error) {
        console.warn('No settings page:', error);
        return false;
    }
}
