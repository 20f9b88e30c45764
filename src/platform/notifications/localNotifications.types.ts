export interface LocalNotification {
    title: string;
    body: string;
    /** The system shows it then, even if the app is frozen. Absent means at once. */
    afterSeconds?: number;
}

/** Notifications that this device shows by itself, with a sound. */
export interface LocalNotifications {
    /** Resolves to the id by which a waiting one can be cancelled. */
    schedule(notification: LocalNotification): Promise<string>;
    cancel(id: string): Promise<void>;
}
