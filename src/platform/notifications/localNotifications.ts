import * as Notifications from 'expo-notifications';
import type { LocalNotifications } from './localNotifications.types';

/**
 * One of the channels that `createNotificationChannels` sets up. Without a channel the system would list the
 * notifications under a name of its own.
 */
const channelId = 'messages';

export const localNotifications: LocalNotifications = {
    schedule: async ({ name, title, body, afterSeconds }) => {
        await Notifications.scheduleNotificationAsync({
            identifier: name,
            content: { title, body, sound: true },
            trigger:
                afterSeconds === undefined
                    ? { channelId }
                    : {
                          type: Notifications.SchedulableTriggerInputTypes.TIME_INTERVAL,
                          seconds: afterSeconds,
                          channelId,
                      },
        });
    },
    cancel: async (name) => {
        await Notifications.cancelScheduledNotificationAsync(name);
        await Notifications.dismissNotificationAsync(name);
    },
};
