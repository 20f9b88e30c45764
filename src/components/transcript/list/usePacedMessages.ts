import { useState, useSyncExternalStore } from 'react';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { storage } from '@/sync/storage/storage';
import type { Message } from '@/sync/transcript/messageTypes';
import { ownEntry } from '@/utils/values/ownEntry';
import { followMessages } from './followMessages';

const NONE: readonly Message[] = [];

/** A session's messages. Where an agent writes fast, what has come meanwhile is drawn together. */
export function usePacedMessages(sessionId: string) {
    const [subscribe] = useState(() => followMessages(sessionId));
    const messages = useSyncExternalStore(
        subscribe,
        () => ownEntry(storage.getState().sessionMessages, sessionId)?.messages ?? NONE,
    );
    // At once: paging waits for each end of a load.
    const { hasMoreOlder, isLoadingOlder } = useStorage(({ sessionMessages }) => {
        const entry = ownEntry(sessionMessages, sessionId);
        return { hasMoreOlder: entry?.hasMoreOlder ?? false, isLoadingOlder: entry?.isLoadingOlder ?? false };
    });
    return { messages, hasMoreOlder, isLoadingOlder };
}
