import { addTestHook } from '../testHooks';
import type { LocalNotification, LocalNotifications } from './localNotifications.types';

const shown: LocalNotification[] = [];
const waiting = new Map<string, ReturnType<typeof setTimeout>>();
let count = 0;

/** A page shows none; a test can ask which ones the phone would have shown. */
export const localNotifications: LocalNotifications = {
    schedule: async (notification) => {
        const id = `notification-${++count}`;
        const show = () => {
            waiting.delete(id);
            shown.push(notification);
        };
        if (notification.afterSeconds === undefined) show();
        else waiting.set(id, setTimeout(show, notification.afterSeconds * 1000));
        return id;
    },
    cancel: async (id) => {
        clearTimeout(waiting.get(id));
        waiting.delete(id);
    },
};

addTestHook('shownNotifications', () => [...shown]);
