import { useEffect } from 'react';

/** Nobody has chosen from the list by then. */
const AFTER_MS = 400;

/** The router runs a screen's code at the first visit. That of a session is long, and would run after the tap. */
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
