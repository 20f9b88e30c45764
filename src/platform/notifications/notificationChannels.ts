import { AndroidImportance, setNotificationChannelAsync } from 'expo-notifications';

const common = { vibrationPattern: [0, 250, 250, 250], lightColor: '#FF231F7C' };

/**
 * The kinds of notifications that the person finds in the system's settings. Android shows none without one, and no
 * dialog for the permission either. To create them again changes nothing.
 */
export async function createNotificationChannels(): Promise<void> {
    await Promise.all([
        setNotificationChannelAsync('default', { ...common, name: 'Default', importance: AndroidImportance.MAX }),
        setNotificationChannelAsync('messages', { ...common, name: 'Messages', importance: AndroidImportance.HIGH }),
    ]);
}
