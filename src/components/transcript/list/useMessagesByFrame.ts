import { startTransition, useLayoutEffect, useState } from 'react';
import { storage } from '@/sync/storage/storage';
import type { Message } from '@/sync/transcript/messageTypes';
import { ownEntry } from '@/utils/values/ownEntry';

const NONE: readonly Message[] = [];

function read(sessionId: string) {
    const entry = ownEntry(storage.getState().sessionMessages, sessionId);
    const { messages = NONE, hasMoreOlder = false, isLoadingOlder = false } = entry ?? {};
    return { messages, hasMoreOlder, isLoadingOlder };
}

/**
 * A session's messages, once in a frame at most, and drawn in slices: where an agent writes faster than the device
 * draws, what has come meanwhile is drawn together, and touches and keys get their turn in between.
 */
export function useMessagesByFrame(sessionId: string) {
    const [shown, show] = useState(() => read(sessionId));
    const [first] = useState(shown);
    useLayoutEffect(() => {
        let known = first;
        let frame: number | null = null;
        const look = () => {
            const [before, now] = [known, read(sessionId)];
            known = now;
            // At once: paging waits for each end of a load.
            if (now.isLoadingOlder !== before.isLoadingOlder || now.hasMoreOlder !== before.hasMoreOlder) show(now);
            else if (now.messages !== before.messages) {
                frame ??= requestAnimationFrame(() => {
                    frame = null;
                    startTransition(() => show(known));
                });
            }
        };
        look();
        const unsubscribe = storage.subscribe(look);
        return () => {
            unsubscribe();
            if (frame !== null) cancelAnimationFrame(frame);
        };
    }, [sessionId, first]);
    return shown;
}
