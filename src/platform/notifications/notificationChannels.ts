import { AndroidImportance, setNotificationChannelAsync } from 'expo-notifications';

const common = { vibrationPattern: [0, 250, 250, 250], lightColor: '#FF231F7C' };

/**
 * Creates the kinds of notifications that the person finds in the system's settings. Without such a channel Android
 * shows neither notifications nor the dialog that asks for the permission. Creating them again changes nothing.
 */
export async function createNotificationChannels(): Promise<void> {
    await Promise.all([
        setNotificationChannelAsync('default', { ...common, name: 'Default', importance: AndroidImportance.MAX }),
        setNotificationChannelAsync('messages', { ...common, name: 'Messages', importance: AndroidImportance.HIGH }),
    ]);
}
