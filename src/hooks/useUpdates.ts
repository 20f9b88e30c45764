/*
 * Offers views two kinds of update: a link to a newer app, read from the store, and newer code
 * that is fetched while the app runs. A check finds a manifest, downloads its code and only then
 * sets `downloaded`, which turns `updateAvailable` on. Checks from the mount, from the app's
 * return and from the caller share one single flight, which also drives `isChecking`.
 */
import { useEffect, useState } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { reloadApp } from '@/platform/app/appReload';
import { codeUpdates } from '@/platform/app/codeUpdates';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { type OtaUpdateInfo, trackOtaUpdateApplied, trackOtaUpdateAvailable } from '@/sync/track';
import { createSingleFlight } from '@/utils/async/singleFlight';

/** Where to get a newer version of the app, when the relay knows of one. */
export function useNativeUpdate(): string | null {
    return useStorage(({ nativeUpdateStatus }) =>
        nativeUpdateStatus?.available ? nativeUpdateStatus.updateUrl || null : null,
    );
}

/**
 * Downloads newer code of the app when the view appears and whenever the app comes back. The person decides when to
 * start it.
 */
export function useUpdates() {
    const [isChecking, setChecking] = useState(false);
    const [downloaded, setDownloaded] = useState<OtaUpdateInfo | null>(null);
    const [runOnce] = useState(() => createSingleFlight(setChecking));
    // Kept in state so that the function stays the same across renders. Otherwise the effect below
    // would subscribe and check again after each one.
    const [checkForUpdates] = useState(() => () => {
        const check = async () => {
            const manifest = await codeUpdates.find();
            if (!manifest) return;
            await codeUpdates.download();
            const update = { ota_version: manifest.id, ota_runtime_version: manifest.runtimeVersion };
            trackOtaUpdateAvailable(update);
            setDownloaded(update);
        };
        return runOnce(check, (error) => console.error('Error checking for updates:', error));
    });

    useEffect(() => {
        void checkForUpdates();
        return appLifecycle.subscribe((state) => {
            if (state === 'active') void checkForUpdates();
        });
    }, [checkForUpdates]);

    return {
        updateAvailable: downloaded !== null,
        isChecking,
        checkForUpdates,
        reloadApp: async () => {
            trackOtaUpdateApplied(downloaded ?? undefined);
            try {
                await reloadApp();
            } catch (error) {
                // `downloaded` is still set after a failed reload, so the update stays on offer
                // and the person can try again.
                console.error('Error reloading app:', error);
            }
        },
    };
}
