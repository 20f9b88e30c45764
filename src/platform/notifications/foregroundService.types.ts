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
    /** To be called once, before the first start. The end of the service by the system is not reported as an error. */
    register(onError: () => void): void;
    /** Whether the service keeps this program running. One that is left from before a reload does not. */
    isRunning(): Promise<boolean>;
    /** Rejects when the system does not allow it now. */
    start(notification: ForegroundServiceNotification): Promise<void>;
    /** May also be called while the service is not running. */
    stop(): Promise<void>;
}
