/** What a person does with the notifications of this app. */
export interface NotificationTaps {
    /** The action of a tap on the notification itself rather than on one of its buttons. */
    readonly defaultAction: string;
    /** Calls the listener with each response while the app runs. Returns the function that removes the listener. */
    subscribe(listener: (response: unknown) => void): () => void;
    /** The response that launched the app, if one did and it was not cleared. */
    readLast(): Promise<unknown>;
    clearLast(): Promise<void>;
}

/**
 * To be called once, before any notification can arrive. While the app is on the screen, notifications go only to the
 * system's list.
 */
export type PrepareNotifications = () => void;
