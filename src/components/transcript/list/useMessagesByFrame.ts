import { useSyncExternalStore } from 'react';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { storage } from '@/sync/storage/storage';
import type { Message } from '@/sync/transcript/messageTypes';
import { ownEntry } from '@/utils/values/ownEntry';

const NONE: readonly Message[] = [];

const LONGEST_REST_MS = 100;

/** After a frame that has drawn messages, the device gets as long for everything else. */
function subscribeByFrame(tell: () => void): () => void {
    let frame: number | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isBusy = false;
    let hasNews = false;

    const drawNews = () => {
        isBusy = hasNews;
        if (!hasNews) return;
        frame = requestAnimationFrame(() => {
            const began = performance.now();
            hasNews = false;
            timer = setTimeout(() => {
                timer = setTimeout(drawNews, Math.min(performance.now() - began, LONGEST_REST_MS));
            });
            tell();
        });
    };
    const unsubscribe = storage.subscribe((state, before) => {
        if (state.sessionMessages === before.sessionMessages) return;
        hasNews = true;
        if (!isBusy) drawNews();
    });
    return () => {
        unsubscribe();
        clearTimeout(timer);
        if (frame !== undefined) cancelAnimationFrame(frame);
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
