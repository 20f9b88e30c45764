import { log } from '@/log';
import type { LocalNotification } from '@/platform/notifications/localNotifications.types';
import { retryNow } from '@/utils/async/time';
import type { EngineContext } from '../engineContext';
import { failPendingOutboxMessages, hasPendingOutboxMessages } from './pendingMessages';

/**
 * Gives up messages that the system keeps the app from sending in the background, and notifies the user, who believes
 * them sent. One watchdog serves all sessions. It runs while the app is in the background and something is unsent.
 */

export const BACKGROUND_SEND_TIMEOUT_MS = 30_000;
const FAILURE = 'Message failed to send in background after 30s. Please retry.';
/** The names of the two notifications, and what the log calls them. */
const [NOT_SENT, FAILED] = ['message-not-sent', 'message-failed'] as const;
const LOGGED = {
    [NOT_SENT]: 'background send timeout notification',
    [FAILED]: 'message failure notification',
};
type NoticeName = keyof typeof LOGGED;

export interface SendWatchdog {
    /** Ends the running timer. */
    cancelTimer: (() => void) | null;
    startedAt: number | null;
    /** Resolves once the warning is scheduled. From then on the system shows it by itself, even if the app is frozen. */
    warning: Promise<void> | null;
    /** How many messages wait for the upload of their pictures, which may take longer than the timer runs. */
    uploads: number;
}

const AT_REST = { cancelTimer: null, startedAt: null, warning: null };
export const createSendWatchdog = (): SendWatchdog => ({ ...AT_REST, uploads: 0 });

/** Call it wherever something may have become unsent while the app is away. */
export function maybeStartBackgroundSendWatchdog(engine: EngineContext): void {
    const { sendWatchdog, appState, timers, clock } = engine;
    if (appState === 'active') return;
    if (sendWatchdog.uploads > 0) sendWatchdog.warning ??= scheduleWarning(engine);
    if (sendWatchdog.cancelTimer || !hasPendingOutboxMessages(engine)) return;
    log.log('📨 Pending messages detected in background. Starting 30s send watchdog.');
    sendWatchdog.startedAt = clock.now();
    sendWatchdog.cancelTimer = timers.after(BACKGROUND_SEND_TIMEOUT_MS, () => void handleBackgroundSendTimeout(engine));
    sendWatchdog.warning ??= scheduleWarning(engine);
}

/**
 * Runs the upload of a message's pictures. In the background the phone may freeze the timers that would end an upload
 * on a dead connection, so a notification is scheduled to warn the user.
 */
export async function watchUpload<Result>(engine: EngineContext, upload: () => Promise<Result>): Promise<Result> {
    const { sendWatchdog } = engine;
    sendWatchdog.uploads++;
    maybeStartBackgroundSendWatchdog(engine);
    try {
        return await upload();
    } finally {
        sendWatchdog.uploads--;
        void disarmIfAllSent(engine);
    }
}

export async function disarmIfAllSent(engine: EngineContext): Promise<void> {
    if (engine.sendWatchdog.uploads === 0 && !hasPendingOutboxMessages(engine)) await disarmSendWatchdog(engine);
}

/** Call it when nothing is unsent any more, or when the app is back on the screen. */
export async function disarmSendWatchdog(engine: EngineContext): Promise<void> {
    const { sendWatchdog } = engine;
    const { warning, cancelTimer } = sendWatchdog;
    cancelTimer?.();
    Object.assign(sendWatchdog, AT_REST);
    if (!warning) return;
    await warning;
    // The next message may have its own warning by now, which has taken the place of this one.
    if (!sendWatchdog.warning) await withdraw(engine, NOT_SENT);
}

/**
 * Takes the notifications back unless a message has failed. Call it when the last failed one is gone, and when somebody
 * looks: some failures leave no message behind, and the app may have ended since it told of one.
 */
export function withdrawNotices(engine: EngineContext): void {
    if (engine.unsentMessages.hasFailed()) return;
    void withdraw(engine, FAILED);
    if (!engine.sendWatchdog.warning) void withdraw(engine, NOT_SENT);
}

async function withdraw({ notifications }: EngineContext, name: NoticeName): Promise<void> {
    await notifications.cancel(name).catch((error) => log.log(`Failed to cancel ${LOGGED[name]}: ${error}`));
}

/**
 * Call it when the app is back on the screen. A frozen app runs no timers, so messages that are overdue by now fail
 * here.
 */
export function whenAppReturns(engine: EngineContext): void {
    withdrawNotices(engine);
    const { startedAt } = engine.sendWatchdog;
    const isLate = startedAt !== null && engine.clock.now() - startedAt >= BACKGROUND_SEND_TIMEOUT_MS;
    if (isLate) void handleBackgroundSendTimeout(engine);
    else {
        void disarmSendWatchdog(engine);
        if (hasPendingOutboxMessages(engine)) retryNow();
    }
}

async function handleBackgroundSendTimeout(engine: EngineContext): Promise<void> {
    const isUnsent = hasPendingOutboxMessages(engine);
    // Before the first wait, so that a message which is sent from now on gets its own thirty seconds.
    if (isUnsent) failPendingOutboxMessages(engine, FAILURE);
    await disarmSendWatchdog(engine);
    if (isUnsent) await notifyMessageSendFailed(engine);
}

export async function notifyMessageSendFailed(engine: EngineContext): Promise<void> {
    await notify(engine, {
        name: FAILED,
        title: 'Message failed',
        body: 'A message failed to send while the app was in background. Open Ombrix and retry.',
    });
}

function scheduleWarning(engine: EngineContext): Promise<void> {
    return notify(engine, {
        name: NOT_SENT,
        title: 'Message not sent',
        body: 'A message is still sending in the background. It will fail in 30 seconds if not delivered.',
        afterSeconds: Math.ceil(BACKGROUND_SEND_TIMEOUT_MS / 1000),
    });
}

/** Sending does not depend on the notification, so it may fail. */
async function notify(
    { notifications }: EngineContext,
    notification: LocalNotification & { name: NoticeName },
): Promise<void> {
    await notifications
        .schedule(notification)
        .catch((error) => log.log(`Failed to schedule ${LOGGED[notification.name]}: ${error}`));
}
