/*
 * Two sources feed one handler: a subscription for taps while the app runs, and a single read of
 * the stored response for the tap that launched it. The handler drops a notification whose
 * identifier it has met, opens the session only for the default action, and then clears the stored
 * response so that the next start does not find it.
 */
import type { NotificationTaps } from '@/platform/notifications/notifications.types';
import {
    getSessionIdFromRoute,
    getSessionRouteFromNotificationResponse,
    stringifyNotificationPayload,
} from '@/utils/addresses/notificationRouting';
import { fieldsOf } from '@/utils/values/fields';

const say = (text: string) => console.log(`[PUSH ROUTING] ${text}`);

/**
 * Opens the session that a tapped notification is about, once, whether the tap comes while the app runs or has launched
 * it. Returns the function that stops this.
 */
export function followNotificationTaps(taps: NotificationTaps, openSession: (sessionId: string) => void): () => void {
    const handled = new Set<unknown>();
    let isFollowing = true;

    const handle = async (response: unknown): Promise<void> => {
        if (!response) return say('Notification response is null');
        say(`Full notification response:\n${stringifyNotificationPayload(response)}`);
        const { notification, actionIdentifier } = fieldsOf(response);
        const { identifier, content } = fieldsOf(fieldsOf(notification).request);
        if (handled.has(identifier)) return say(`Duplicate notification response ignored: ${identifier}`);
        // Marked before anything is awaited, so the same notification from the other source cannot
        // slip past the check above.
        handled.add(identifier);
        try {
            if (actionIdentifier === taps.defaultAction) {
                say(`notification.request.content.data:\n${stringifyNotificationPayload(fieldsOf(content).data)}`);
                open(response);
            } else say(`Ignoring non-default action: ${actionIdentifier}`);
        } finally {
            // Clearing also follows an ignored action or an error from open, which still reaches
            // the caller afterwards. A failure to clear is only logged, so it cannot take that
            // error's place.
            await taps.clearLast().catch((error: unknown) => {
                console.error('Failed to clear last notification response:', error);
            });
        }
    };

    const open = (response: unknown) => {
        const route = getSessionRouteFromNotificationResponse(response);
        say(`Computed route: ${route}`);
        if (!route) return say('No session route found in notification.request.content.data');
        const sessionId = getSessionIdFromRoute(route);
        say(`Navigating to session: ${sessionId}`);
        openSession(sessionId);
    };

    const handleLaunch = async () => {
        const response = await taps.readLast();
        // Checked after the read, because the caller may have stopped in the meantime. The
        // response is then neither opened nor cleared.
        if (isFollowing) await handle(response);
    };

    const unsubscribe = taps.subscribe((response) => {
        handle(response).catch((error: unknown) => console.error('Failed to open a notification:', error));
    });
    handleLaunch().catch((error: unknown) => console.error('Failed to read last notification response:', error));
    return () => {
        isFollowing = false;
        unsubscribe();
    };
}
