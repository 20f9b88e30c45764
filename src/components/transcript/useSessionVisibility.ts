import { useLayoutEffect, useRef } from 'react';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';

/**
 * Tells the store and the engine which session the person looks at. A session that another screen covers is still the
 * viewed one. A session inside another screen (a side chat) is kept fresh, but never becomes the viewed one.
 */
export function useSessionVisibility(sessionId: string | null | undefined, active: boolean, embedded: boolean): void {
    const hasClaimed = useRef(false);

    useLayoutEffect(
        () => () => {
            const { currentViewingSessionId, setCurrentViewingSession } = storage.getState();
            // Another view may have taken over meanwhile.
            if (hasClaimed.current && !embedded && currentViewingSessionId === sessionId)
                setCurrentViewingSession(null);
            hasClaimed.current = false;
        },
        [sessionId, embedded],
    );

    useLayoutEffect(() => {
        if (!active || !sessionId) return;
        if (!embedded) {
            storage.getState().setCurrentViewingSession(sessionId);
            hasClaimed.current = true;
        }
        sync.onSessionVisible(sessionId);
        return () => {
            if (!embedded) storage.getState().coverViewedSession(sessionId);
        };
    }, [sessionId, active, embedded]);
}
