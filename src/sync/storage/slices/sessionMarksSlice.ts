import { withoutId } from '@/utils/values/idSets';
import { ownEntry } from '@/utils/values/ownEntry';
import type { SeenResults } from '../seenResults';
import type { StateAccess } from '../storageState';

/** What the user has seen, sees, and is putting away. */
export interface SessionMarksSlice {
    /** Sessions that ended their work unseen. */
    unreadSessionIds: ReadonlySet<string>;
    currentViewingSessionId: string | null;
    /** The lists show these as archived before the relay confirms it. */
    archivingSessionIds: ReadonlySet<string>;

    setCurrentViewingSession: (sessionId: string | null) => void;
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
        archivingSessionIds: new Set(),

        setCurrentViewingSession: (sessionId) => {
            const { unreadSessionIds, sessions } = get();
            const session = sessionId === null ? undefined : ownEntry(sessions, sessionId);
            if (session) seenResults.see(session);
            if (sessionId === null || !unreadSessionIds.has(sessionId)) {
                change({ currentViewingSessionId: sessionId });
            } else {
                changeHome({
                    currentViewingSessionId: sessionId,
                    unreadSessionIds: withoutId(unreadSessionIds, sessionId),
                });
            }
        },
        markArchiving: (sessionId) => {
            const { archivingSessionIds } = get();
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
