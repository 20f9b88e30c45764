import { useSyncExternalStore } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';

/** How late at most the text shows that an age has changed. */
const LOOK_EVERY_MS = 10_000;

function subscribe(look: () => void): () => void {
    const timer = setInterval(look, LOOK_EVERY_MS);
    // The timer may stand still in the background, so the text is also checked when the app comes back.
    const unsubscribe = appLifecycle.subscribe(look);
    return () => {
        clearInterval(timer);
        unsubscribe();
    };
}

/** A text such as "2 minutes ago", which is kept up to date even if nothing else renders its view again. */
export const useAgingText = (write: () => string): string => useSyncExternalStore(subscribe, write);
