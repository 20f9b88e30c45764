import { useState, useSyncExternalStore } from 'react';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { storage } from '@/sync/storage/storage';
import type { Message } from '@/sync/transcript/messageTypes';
import { ownEntry } from '@/utils/values/ownEntry';
import { followMessages } from './followMessages';

const NONE: readonly Message[] = [];

/** A session's messages. When an agent writes fast, several changes are drawn together. */
export function usePacedMessages(sessionId: string) {
    const [subscribe] = useState(() => followMessages(sessionId));
    const messages = useSyncExternalStore(
        subscribe,
        () => ownEntry(storage.getState().sessionMessages, sessionId)?.messages ?? NONE,
    );
    // These two come without a delay, because paging waits for the end of each load.
    const { hasMoreOlder, isLoadingOlder } = useStorage(({ sessionMessages }) => {
        const entry = ownEntry(sessionMessages, sessionId);
        return { hasMoreOlder: entry?.hasMoreOlder ?? false, isLoadingOlder: entry?.isLoadingOlder ?? false };
    });
    return { messages, hasMoreOlder, isLoadingOlder };
}
