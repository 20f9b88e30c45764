/*
 * Plays scheduling with timers: a notification counts as shown once its timer has fired, until it
 * is cancelled.
 */
import { addTestHook } from '../testHooks';
import type { LocalNotification, LocalNotifications } from './localNotifications.types';

const shown = new Map<string, LocalNotification>();
const waiting = new Map<string, ReturnType<typeof setTimeout>>();

/** A page shows none; a test can ask which ones the phone would show. */
export const localNotifications: LocalNotifications = {
    schedule: async (notification) => {
        const { name, afterSeconds = 0 } = notification;
        // A name has one timer at most, so an earlier notification that still waits is replaced.
        // Clearing a missing or finished timer does nothing.
        clearTimeout(waiting.get(name));
        waiting.set(
            name,
            setTimeout(() => shown.set(name, notification), afterSeconds * 1000),
        );
    },
    cancel: async (name) => {
        clearTimeout(waiting.get(name));
        shown.delete(name);
    },
};

addTestHook('shownNotifications', () => [...shown.values()]);
