import { useEffect } from 'react';

/** Nobody has chosen a session from the list by this time. */
const AFTER_MS = 400;

/**
 * Loads the code of the session's screen in advance. The router would only run it at the first visit, and the tap would
 * have to wait for this long code.
 */
export function useSessionScreenLoaded(isListDrawn: boolean): void {
    useEffect(() => {
        if (!isListDrawn) return;
        const timer = setTimeout(() => {
            require('@/components/session/screen/SessionView');
            require('@/components/files/sidebar/WithFilesSidebar');
        }, AFTER_MS);
        return () => clearTimeout(timer);
    }, [isListDrawn]);
}
