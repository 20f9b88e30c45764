import * as Notifications from 'expo-notifications';
import { appLifecycle } from '../app/appLifecycle';
import { createNotificationChannels } from './notificationChannels';
import type { NotificationTaps, PrepareNotifications } from './notifications.types';

export const prepareNotifications: PrepareNotifications = () => {
    Notifications.setNotificationHandler({
        handleNotification: async () => {
            const isAway = appLifecycle.current() !== 'active';
            return {
                shouldShowBanner: isAway,
                shouldPlaySound: isAway,
                shouldShowList: true,
                shouldSetBadge: true,
            };
        },
    });
    createNotificationChannels().catch((error: unknown) => console.warn('No notification channels:', error));
};

export const notificationTaps: NotificationTaps = {
    defaultAction: Notifications.DEFAULT_ACTION_IDENTIFIER,
    subscribe: (listener) => {
        const subscription = Notifications.addNotificationResponseReceivedListener(listener);
        return () => subscription.remove();
    },
    readLast: async () => Notifications.getLastNotificationResponse(),
    clearLast: async () => Notifications.clearLastNotificationResponse(),
};
