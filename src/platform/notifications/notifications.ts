import * as Notifications from 'expo-notifications';
import { appLifecycle } from '../app/appLifecycle';
import { installationStore } from '../storage/keyValueStore';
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

const LAUNCH_KEY = 'cleared-launch-notification';
/** The tap that was there when this program first looked. Null if there was none. */
let launch: string | null | undefined;

function nameOf({ notification }: Notifications.NotificationResponse): string {
    return `${notification.request.identifier} ${notification.date}`;
}

/**
 * The library remembers the tap that launched the app until the process ends, and reports it again each time the app's
 * code is loaded anew, as after a change of the language. So a cleared one is remembered by its name.
 */
function readLast(): Notifications.NotificationResponse | null {
    const last = Notifications.getLastNotificationResponse();
    const name = last && nameOf(last);
    if (launch === undefined) launch = name;
    return name === installationStore.getString(LAUNCH_KEY) ? null : last;
}

export const notificationTaps: NotificationTaps = {
    defaultAction: Notifications.DEFAULT_ACTION_IDENTIFIER,
    subscribe: (listener) => {
        const subscription = Notifications.addNotificationResponseReceivedListener(listener);
        return () => subscription.remove();
    },
    readLast: async () => readLast(),
    clearLast: async () => {
        Notifications.clearLastNotificationResponse();
        if (launch) installationStore.set(LAUNCH_KEY, launch);
    },
};
