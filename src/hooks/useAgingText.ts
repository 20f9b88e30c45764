import { useSyncExternalStore } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';

/** So late at most is an age that has just changed. */
const LOOK_EVERY_MS = 10_000;

function subscribe(look: () => void): () => void {
    const timer = setInterval(look, LOOK_EVERY_MS);
    // In the background the timer may stand still.
    const unsubscribe = appLifecycle.subscribe(look);
    return () => {
        clearInterval(timer);
        unsubscribe();
    };
}

/** A text such as "2 minutes ago", which stays true while its view is left as it is. */
export const useAgingText = (write: () => string): string => useSyncExternalStore(subscribe, write);
