export interface LocalNotification {
    title: string;
    body: string;
    /** The system shows the notification after this time, even if the app is frozen. If absent, it shows at once. */
    afterSeconds?: number;
}

/** Notifications that this device shows by itself, with a sound. */
export interface LocalNotifications {
    /** Resolves to the id by which a waiting one can be cancelled. */
    schedule(notification: LocalNotification): Promise<string>;
    cancel(id: string): Promise<void>;
}
