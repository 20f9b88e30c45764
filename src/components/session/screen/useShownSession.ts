import { useState } from 'react';
import { useStore } from 'zustand';
import type { Session } from '@/sync/records';
import { storage } from '@/sync/storage/storage';
import { ownEntry } from '@/utils/values/ownEntry';
import { createSessionKeeper } from './shownSession';

/**
 * The session for its screen, which typing, messages and heartbeats do not render again. The price: its draft, time
 * stamps and versions may be outdated. Whoever needs those has to read the store.
 */
export function useShownSession(sessionId: string | null): Session | null {
    const [keep] = useState(createSessionKeeper);
    return useStore(storage, (state) => keep(ownEntry(state.sessions, sessionId ?? '') ?? null));
}
