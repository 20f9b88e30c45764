export interface LocalNotification {
    /** A notification takes the place of an earlier one of the same name. */
    name: string;
    title: string;
    body: string;
    /** The system shows the notification after this time, even if the app is frozen. If absent, it shows at once. */
    afterSeconds?: number;
}

/** Notifications that this device shows by itself, with a sound. */
export interface LocalNotifications {
    schedule(notification: LocalNotification): Promise<void>;
    /** Takes back the notification of that name, whether it waits or shows, also one of an earlier start of the app. */
    cancel(name: string): Promise<void>;
}
