import * as Notifications from 'expo-notifications';
import type { LocalNotifications } from './localNotifications.types';

const hidden = { shouldShowBanner: false, shouldShowList: false, shouldPlaySound: false, shouldSetBadge: false };
const shown = { ...hidden, shouldShowBanner: true, shouldShowList: true, shouldPlaySound: true };

// While the app is on the screen the system asks it. What the relay has to say then, the app shows by itself.
Notifications.setNotificationHandler({
    handleNotification: async ({ request: { trigger } }) =>
        trigger && 'type' in trigger && trigger.type === 'push' ? hidden : shown,
});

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
