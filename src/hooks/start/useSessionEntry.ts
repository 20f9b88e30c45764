import { useStore } from 'zustand';
import { type SessionEntryState, sessionEntries } from '@/sync/newSession/start/sessionEntry';
import { ownEntry } from '@/utils/values/ownEntry';

/** The progress of a session that was opened before it was ready. Null for any other session. */
export function useSessionEntry(sessionId: string | null): SessionEntryState | null {
    return useStore(sessionEntries, (entries) => (sessionId && ownEntry(entries, sessionId)) || null);
}
