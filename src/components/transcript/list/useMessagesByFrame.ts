import { useSyncExternalStore } from 'react';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { storage } from '@/sync/storage/storage';
import type { Message } from '@/sync/transcript/messageTypes';
import { ownEntry } from '@/utils/values/ownEntry';

const NONE: readonly Message[] = [];

function subscribeByFrame(tell: () => void): () => void {
    let frame: number | null = null;
    const unsubscribe = storage.subscribe((state, before) => {
        if (state.sessionMessages === before.sessionMessages) return;
        frame ??= requestAnimationFrame(() => {
            frame = null;
            tell();
        });
    });
    return () => {
        unsubscribe();
        if (frame !== null) cancelAnimationFrame(frame);
    };
}

/**
 * A session's messages, once in a frame at most: where an agent writes faster than the device draws, what has come
 * meanwhile is drawn together, and touches get their turn in between.
 */
export function useMessagesByFrame(sessionId: string) {
    const messages = useSyncExternalStore(
        subscribeByFrame,
        () => ownEntry(storage.getState().sessionMessages, sessionId)?.messages ?? NONE,
    );
    // At once: paging waits for each end of a load.
    const { hasMoreOlder, isLoadingOlder } = useStorage(({ sessionMessages }) => {
        const entry = ownEntry(sessionMessages, sessionId);
        return { hasMoreOlder: entry?.hasMoreOlder ?? false, isLoadingOlder: entry?.isLoadingOlder ?? false };
    });
    return { messages, hasMoreOlder, isLoadingOlder };
}
