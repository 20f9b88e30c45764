import { Linking } from 'react-native';

/**
 * Opens the app's page in the system's settings, where the person can change what was refused. Returns whether it
 * opened.
 */
export async function openAppSettings(): Promise<boolean> {
    try {
        await Linking.openSettings();
        return true;
    } catch (error) {
        console.warn('No settings page:', error);
        return false;
    }
}
