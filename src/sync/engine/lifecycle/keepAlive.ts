import { appLifecycle } from '@/platform/app/appLifecycle';
import { foregroundService } from '@/platform/notifications/foregroundService';
import { t } from '@/text/t';
import { AsyncLock } from '@/utils/async/lock';
import { storage } from '../../storage/storage';

/**
 * Starts and stops the phone's foreground service by the setting `keepAliveInBackground`. Failures are only logged:
 * without the service the app still hears of news by push notifications and when it returns to the screen.
 */

const SERVICE_ID = 'ombrix-keep-alive';

let isRegistered = false;
let hasGuard = false;
/** Runs starts and stops one after another, so that the last position of a quickly toggled switch counts. */
const lock = new AsyncLock();

export function syncKeepAliveWithSetting(): Promise<void> {
    return lock.inLock(() => (storage.getState().settings.keepAliveInBackground ? start() : stop()));
}

export function startKeepAliveService(): Promise<void> {
    return lock.inLock(start);
}

export function stopKeepAliveService(): Promise<void> {
    return lock.inLock(stop);
}

/**
 * Keeps the service in step with the setting, which another device may change too. The system may also have ended the
 * service, and lets it start again only while the app is on the screen.
 */
export function installKeepAliveAppStateGuard(): void {
    if (hasGuard) return;
    hasGuard = true;
    appLifecycle.subscribe((state) => {
        if (state === 'active') void syncKeepAliveWithSetting();
    });
    storage.subscribe(({ settings }, before) => {
        if (settings.keepAliveInBackground !== before.settings.keepAliveInBackground) void syncKeepAliveWithSetting();
    });
}

async function start(): Promise<void> {
    if (await foregroundService.isRunning().catch(() => false)) return;
    try {
        if (!isRegistered) {
            foregroundService.register(() => console.warn('[keep-alive] foreground service error'));
            isRegistered = true;
        }
        await foregroundService.start({
            id: SERVICE_ID,
            title: t('keepAlive.notificationTitle'),
            body: t('keepAlive.notificationBody'),
            channelName: t('keepAlive.groupTitle'),
        });
    } catch (error) {
        warn('start', error);
    }
}

async function stop(): Promise<void> {
    await foregroundService.stop().catch((error) => warn('stop', error));
}

function warn(what: string, error: unknown): void {
    console.warn(`[keep-alive] ${what} failed:`, (error as Error | null)?.message || error);
}
