import { isMachineOnline, isSessionOnline } from '@/sync/sessions/sessionState';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import type { StorageState } from '@/sync/storage/storageState';
import { ownEntry } from '@/utils/values/ownEntry';

/**
 * Why nobody answers for a session, as the key of a text. Null while its agent runs, which then gives its own reasons.
 */
export function silenceOf({ isLineDown, sessions, machines }: StorageState, sessionId: string) {
    if (isLineDown) return 'status.lineDown';
    const session = ownEntry(sessions, sessionId);
    if (!session || isSessionOnline(session)) return null;
    const machine = ownEntry(machines, session.metadata?.machineId ?? '');
    // If the computer is offline, its sessions come back together with it. Otherwise the session has ended, and was not
    // even asked.
    return machine && !isMachineOnline(machine) ? 'files.noAnswer' : 'session.inactiveArchived';
}

export const useSilence = (sessionId: string) => useStorage((state) => silenceOf(state, sessionId));
