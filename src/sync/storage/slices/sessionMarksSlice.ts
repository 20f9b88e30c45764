/*
 * Keeps what the user does with sessions as sets of ids and one current id, beside the session
 * records of the same store. Opening a session reports it to seenResults and ends its unread mark
 * in the same state change that makes it the viewed one. The sets are replaced and not changed in
 * place. Such replacements go through changeHome, while a change of the view alone goes through
 * change.
 */
import { withoutId } from '@/utils/values/idSets';
import { ownEntry } from '@/utils/values/ownEntry';
import type { SeenResults } from '../seenResults';
import type { StateAccess } from '../storageState';

/** Which sessions the user has seen, is looking at and is archiving. */
export interface SessionMarksSlice {
    /** Sessions whose agent has finished its work while nobody was looking. */
    unreadSessionIds: ReadonlySet<string>;
    currentViewingSessionId: string | null;
    /** Another screen covers the session. */
    isViewedSessionCovered: boolean;
    /** Sessions that the lists already show as archived, though the relay has not confirmed it yet. */
    archivingSessionIds: ReadonlySet<string>;

    setCurrentViewingSession: (sessionId: string | null) => void;
    coverViewedSession: (sessionId: string) => void;
    markArchiving: (sessionId: string) => void;
    unmarkArchiving: (sessionId: string) => void;
}

export function createSessionMarksSlice(
    { get, change, changeHome }: StateAccess,
    seenResults: SeenResults,
): SessionMarksSlice {
    return {
        unreadSessionIds: new Set(),
        currentViewingSessionId: null,
        isViewedSessionCovered: false,
        archivingSessionIds: new Set(),

        setCurrentViewingSession: (sessionId) => {
            const { unreadSessionIds, sessions } = get();
            const session = sessionId === null ? undefined : ownEntry(sessions, sessionId);
            // Null and ids without a record have no result to report, but still become the current
            // value below.
            if (session) seenResults.see(session);
            if (sessionId === null || !unreadSessionIds.has(sessionId)) {
                change({ currentViewingSessionId: sessionId, isViewedSessionCovered: false });
            } else {
                changeHome({
                    currentViewingSessionId: sessionId,
                    isViewedSessionCovered: false,
                    unreadSessionIds: withoutId(unreadSessionIds, sessionId),
                });
            }
        },
        coverViewedSession: (sessionId) => {
            // A late call for a session that the user has already left must not cover the one
            // viewed now.
            if (get().currentViewingSessionId === sessionId) change({ isViewedSessionCovered: true });
        },
        markArchiving: (sessionId) => {
            const { archivingSessionIds } = get();
            // The early return keeps the same set, so marking twice changes no state.
            if (archivingSessionIds.has(sessionId)) return;
            changeHome({ archivingSessionIds: new Set([...archivingSessionIds, sessionId]) });
        },
        unmarkArchiving: (sessionId) => {
            const { archivingSessionIds } = get();
            if (!archivingSessionIds.has(sessionId)) return;
            changeHome({ archivingSessionIds: withoutId(archivingSessionIds, sessionId) });
        },
    };
}
