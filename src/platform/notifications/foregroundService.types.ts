export interface ForegroundServiceNotification {
    id: string;
    title: string;
    body: string;
    /** Names this kind of notification in the system's settings. */
    channelName: string;
}

/**
 * Keeps the app running after it has left the screen, for as long as its notification shows. The system ends the
 * service after six hours in the background, and lets it start again only from the screen.
 */
export interface ForegroundService {
    /** Once, before the first start. An end by the system is no error. */
    register(onError: () => void): void;
    /** Whether it keeps this program running. One that is left from before a reload does not. */
    isRunning(): Promise<boolean>;
    /** Rejects when the system does not allow it now. */
    start(notification: ForegroundServiceNotification): Promise<void>;
    /** Also when it is not running. */
    stop(): Promise<void>;
}
