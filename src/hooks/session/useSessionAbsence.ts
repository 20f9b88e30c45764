import { useEffect } from 'react';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { sync } from '@/sync/sync';
import { ownEntry } from '@/utils/values/ownEntry';

/** "locked": the account has the session, but this phone cannot read it. */
export type SessionAbsence = 'deleted' | 'locked';

/**
 * Why a session cannot be shown, as far as this is known. A session that is neither loaded nor known to be absent may
 * be newer than the list of sessions. So the list is fetched again, and until then this is null.
 */
export function useSessionAbsence(sessionId: string | null): SessionAbsence | null {
    const { absence, isUnknown } = useStorage(({ sessions, goneSessionIds, lockedSessionIds, isDataReady }) => {
        const isAbsent = sessionId !== null && !ownEntry(sessions, sessionId);
        let absence: SessionAbsence | null = null;
        if (isAbsent && goneSessionIds.has(sessionId)) absence = 'deleted';
        else if (isAbsent && lockedSessionIds.has(sessionId)) absence = 'locked';
        return { absence, isUnknown: isDataReady && isAbsent && !absence };
    });
    useEffect(() => {
        if (isUnknown && sessionId !== null) sync.seekSession(sessionId);
    }, [isUnknown, sessionId]);
    return absence;
}
