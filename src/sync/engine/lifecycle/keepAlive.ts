import { appLifecycle } from '@/platform/app/appLifecycle';
import { foregroundService } from '@/platform/notifications/foregroundService';
import { t } from '@/text/t';
import { AsyncLock } from '@/utils/async/lock';
import { storage } from '../../storage/storage';

/**
 * Starts and stops the phone's foreground service by the setting `keepAliveInBackground`. Nothing here fails: without
 * the service the app goes on by push notifications and on its return to the screen.
 */

const SERVICE_ID = 'ombrix-keep-alive';

let isRegistered = false;
let hasGuard = false;
/** Of a switch that is turned off and on again, the last position counts. */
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
 * The system may have ended the service, and lets it start again when the app is on the screen. Another device may turn
 * the switch.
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
