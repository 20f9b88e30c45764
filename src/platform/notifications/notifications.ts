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
/** What this program met first. Null where nothing had been tapped. */
let launch: string | null | undefined;

function nameOf({ notification }: Notifications.NotificationResponse): string {
    return `${notification.request.identifier} ${notification.date}`;
}

/**
 * The library forgets a tap that has launched the app only with its process, and tells it to each program that is loaded
 * anew there, as after a change of the language.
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
