import { useEffect } from 'react';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { sync } from '@/sync/sync';
import { ownEntry } from '@/utils/values/ownEntry';

/** "locked": the account has the session, but this phone cannot read it. */
export type SessionAbsence = 'deleted' | 'locked';

/**
 * Why a session never comes, as the app was told. One that is neither held nor known to be absent may be newer than the
 * list: so that is asked for, and until it has come nobody knows.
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
