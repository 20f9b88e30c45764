import { useEffect } from 'react';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { sync } from '@/sync/sync';
import { ownEntry } from '@/utils/values/ownEntry';

/**
 * Whether the account has no such session, as the app was told. One that is neither held nor gone may be newer than the
 * list: so that is asked for, and until it has come nobody knows.
 */
export function useIsSessionGone(sessionId: string | null): boolean {
    const { isGone, isUnknown } = useStorage(({ sessions, goneSessionIds, isDataReady }) => {
        const isAbsent = sessionId !== null && !ownEntry(sessions, sessionId);
        const isGone = isAbsent && goneSessionIds.has(sessionId);
        return { isGone, isUnknown: isDataReady && isAbsent && !isGone };
    });
    useEffect(() => {
        if (isUnknown && sessionId !== null) sync.seekSession(sessionId);
    }, [isUnknown, sessionId]);
    return isGone;
}
