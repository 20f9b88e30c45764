import * as Notifications from 'expo-notifications';
import type { LocalNotifications } from './localNotifications.types';

export const localNotifications: LocalNotifications = {
    schedule: ({ title, body, afterSeconds }) =>
        Notifications.scheduleNotificationAsync({
            content: { title, body, sound: true },
            trigger:
                afterSeconds === undefined
                    ? null
                    : { type: Notifications.SchedulableTriggerInputTypes.TIME_INTERVAL, seconds: afterSeconds },
        }),
    cancel: (id) => Notifications.cancelScheduledNotificationAsync(id),
};
