import { appLifecycle } from './appLifecycle';
import type { AppLifecycle } from './appLifecycle.types';

/** Resolves at once while somebody uses the app, else when they return to it. */
export function untilAppIsUsed({ current, subscribe }: AppLifecycle = appLifecycle): Promise<void> {
    if (current() === 'active') return Promise.resolve();
    return new Promise((resolve) => {
        const stop = subscribe((state) => {
            if (state !== 'active') return;
            stop();
            resolve();
        });
    });
}
