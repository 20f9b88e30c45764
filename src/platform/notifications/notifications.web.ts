import { Listeners } from '@/utils/listeners';
import { tabStorage } from '../storage/browserStorage';
import { addTestHook } from '../testHooks';
import type { NotificationTaps, PrepareNotifications } from './notifications.types';

/**
 * A page shows no notifications: a test plays the taps. The tap that launches the app waits in the storage under this
 * key.
 */
const LAST = 'last-notification-response';
const DEFAULT_ACTION = 'default';

const listeners = new Listeners<[response: unknown]>();

addTestHook('tapNotification', (data: unknown, identifier = 'n1', actionIdentifier = DEFAULT_ACTION) => {
    const response = { notification: { request: { identifier, content: { data } } }, actionIdentifier };
    tabStorage.setItem(LAST, JSON.stringify(response));
    listeners.tell(response);
});

export const prepareNotifications: PrepareNotifications = () => {};

export const notificationTaps: NotificationTaps = {
    defaultAction: DEFAULT_ACTION,
    subscribe: listeners.subscribe,
    readLast: async () => JSON.parse(tabStorage.getItem(LAST) ?? 'null'),
    clearLast: async () => tabStorage.removeItem(LAST),
};
