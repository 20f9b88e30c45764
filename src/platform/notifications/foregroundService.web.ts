import { addTestHook } from '../testHooks';
import type { ForegroundService, ForegroundServiceNotification } from './foregroundService.types';

/** A browser has no such service: this one only remembers what it was told, and a test can play the system. */
const phone = {
    notification: null as ForegroundServiceNotification | null,
    /** The error with which the system refuses a start. */
    refusal: null as string | null,
    starts: 0,
    reportError: () => {},
};

addTestHook('playForegroundService', (changes: Partial<typeof phone> = {}) => Object.assign(phone, changes));

export const foregroundService: ForegroundService = {
    register: (onError) => {
        phone.reportError = onError;
    },
    isRunning: async () => phone.notification !== null,
    start: async (notification) => {
        if (phone.refusal) throw new Error(phone.refusal);
        phone.notification = notification;
        phone.starts++;
    },
    stop: async () => {
        phone.notification = null;
    },
};
