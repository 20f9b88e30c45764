import { useState } from 'react';
import { useStore } from 'zustand';
import type { Session } from '@/sync/records';
import { storage } from '@/sync/storage/storage';
import { ownEntry } from '@/utils/values/ownEntry';
import { createSessionKeeper } from './shownSession';

/**
 * A session for its screen, which typing, messages and heartbeats do not draw again. The price: its draft, stamps and
 * versions may be old. Whoever needs those reads the store.
 */
export function useShownSession(sessionId: string | null): Session | null {
    const [keep] = useState(createSessionKeeper);
    return useStore(storage, (state) => keep(ownEntry(state.sessions, sessionId ?? '') ?? null));
}
