import notifications, {
    AndroidForegroundServiceType,
    AndroidImportance,
    type Event,
    EventType,
} from 'react-native-notify-kit';
import { delay } from '@/utils/async/time';
import type { ForegroundService } from './foregroundService.types';

const CHANNEL_ID = 'foreground-service';
/** Sent when the system has ended the service after its time. The library does not name it. */
const TIMED_OUT = 9;

let serviceId: string | null = null;
let reportError = () => {};
/**
 * From its start until its end. The phone gives the first task half a second after the start, also when the service is
 * off again by then.
 */
let isOn = false;
/** End the tasks that the service runs. Only while one lasts does the phone run the app's timers in the background. */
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

/** Says no where notifications are forbidden. */
async function isDisplayed(): Promise<boolean> {
    const displayed = await notifications.getDisplayedNotifications();
    return displayed.some(({ notification }) => notification.android?.asForegroundService);
}

/** A service that an earlier program started takes a new notification, but gives no new task. */
async function endLeftService(): Promise<void> {
    if (!(await isDisplayed())) return;
    await notifications.stopForegroundService();
    // A start that reaches it while it ends would end with it.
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
