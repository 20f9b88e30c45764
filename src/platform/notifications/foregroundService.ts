import notifications, {
    AndroidForegroundServiceType,
    AndroidImportance,
    type Event,
    EventType,
} from 'react-native-notify-kit';
import { delay } from '@/utils/async/time';
import type { ForegroundService } from './foregroundService.types';

const CHANNEL_ID = 'foreground-service';
/** The event for a service that the system has ended after its time limit. The library has no name for this event. */
const TIMED_OUT = 9;

let serviceId: string | null = null;
let reportError = () => {};
/**
 * True from the service's start until its end. The phone runs the first task half a second after the start, even if the
 * service has been stopped by then.
 */
let isOn = false;
/**
 * The functions that end the service's running tasks. In the background the phone runs the app's timers only while a
 * task lasts.
 */
const endTasks = new Set<() => void>();

async function hear({ type, detail }: Event): Promise<void> {
    if (!serviceId || detail.notification?.id !== serviceId) return;
    if ((type as number) === TIMED_OUT) finishTasks();
    if (type === EventType.FG_ALREADY_EXIST) reportError();
}

function finishTasks(): void {
    isOn = false;
    for (const end of endTasks) end();
    endTasks.clear();
}

/** Whether the service's notification shows. Always false where notifications are forbidden. */
async function isDisplayed(): Promise<boolean> {
    const displayed = await notifications.getDisplayedNotifications();
    return displayed.some(({ notification }) => notification.android?.asForegroundService);
}

/** A service that was started before the app's code was reloaded accepts a new notification, but runs no new task. */
async function endLeftService(): Promise<void> {
    if (!(await isDisplayed())) return;
    await notifications.stopForegroundService();
    // A start that reaches the old service while it is ending would end with it.
    for (let look = 0; look < 20 && (await isDisplayed()); look++) {
        await delay(100);
    }
}

export const foregroundService: ForegroundService = {
    register: (onError) => {
        reportError = onError;
        notifications.registerForegroundService(
            () =>
                new Promise((resolve) => {
                    if (isOn) endTasks.add(resolve);
                    else resolve();
                }),
        );
        notifications.onForegroundEvent((event) => void hear(event));
        notifications.onBackgroundEvent(hear);
    },
    isRunning: async () => endTasks.size > 0,
    start: async ({ id, title, body, channelName }) => {
        if (!serviceId) await endLeftService();
        serviceId = id;
        await notifications.createChannel({
            id: CHANNEL_ID,
            name: channelName,
            importance: AndroidImportance.LOW,
            vibration: false,
        });
        const wasOn = isOn;
        isOn = true;
        try {
            await notifications.displayNotification({
                id,
                title,
                body,
                android: {
                    channelId: CHANNEL_ID,
                    asForegroundService: true,
                    foregroundServiceTypes: [AndroidForegroundServiceType.FOREGROUND_SERVICE_TYPE_DATA_SYNC],
                    onlyAlertOnce: true,
                    smallIcon: 'notification_icon',
                    pressAction: { id: 'default' },
                },
            });
        } catch (error) {
            isOn = wasOn;
            throw error;
        }
    },
    stop: async () => {
        // Told to stop, a service that is not running would start for a moment, which the system may not allow.
        if (!isOn && !(await isDisplayed())) return;
        finishTasks();
        await notifications.stopForegroundService();
    },
};
