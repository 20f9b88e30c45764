import Constants from 'expo-constants';
import * as Notifications from 'expo-notifications';
import { createNotificationChannels } from './notificationChannels';
import type { PushTokens } from './pushTokens.types';

/** Android shows its permission dialog only once the app has a channel. */
async function withChannel<T>(next: () => Promise<T>): Promise<T> {
    await createNotificationChannels();
    return next();
}

export const pushTokens: PushTokens = {
    projectId: Constants.expoConfig?.extra?.eas?.projectId || Constants.easConfig?.projectId || null,
    getPermission: () => Notifications.getPermissionsAsync(),
    requestPermission: () => withChannel(() => Notifications.requestPermissionsAsync()),
    getDeviceToken: (projectId) =>
        withChannel(async () => (await Notifications.getExpoPushTokenAsync({ projectId })).data || null),
    unregister: async () => {
        // Otherwise the library makes a new token when the app starts again, and registers it with the push service.
        await Notifications.setAutoServerRegistrationEnabledAsync(false);
        await Notifications.unregisterForNotificationsAsync();
    },
};
