import { useEffect, useRef, useState } from 'react';
import { useSessionMessages } from '@/sync/storage/hooks/transcriptHooks';
import { sync } from '@/sync/sync';

/**
 * How many pages are loaded before the user is asked to go on: a history may hold any number of records that show
 * nothing.
 */
const PAGES_IN_A_BURST = 5;

export type OlderPages = { kind: 'none' | 'loading' } | { kind: 'error' | 'limit'; goOn: () => void };

/** Loads older pages of one session, one after the other, for as long as its caller is shown. */
export function useSearchOlderPages(sessionId: string): OlderPages {
    const { hasMoreOlder, isLoadingOlder } = useSessionMessages(sessionId);
    const [pages, setPages] = useState(0);
    const [hasFailed, setFailed] = useState(false);
    const isInFlight = useRef(false);

    useEffect(() => {
        if (!hasMoreOlder || isLoadingOlder || hasFailed || pages >= PAGES_IN_A_BURST || isInFlight.current) return;
        isInFlight.current = true;
        sync.loadOlderMessages(sessionId).then(
            (hasCome) => {
                isInFlight.current = false;
                if (hasCome) setPages(pages + 1);
            },
            () => {
                isInFlight.current = false;
                setFailed(true);
            },
        );
    }, [sessionId, hasMoreOlder, isLoadingOlder, hasFailed, pages]);

    if (!hasMoreOlder) return { kind: 'none' };
    if (hasFailed) return { kind: 'error', goOn: () => setFailed(false) };
    return pages >= PAGES_IN_A_BURST ? { kind: 'limit', goOn: () => setPages(0) } : { kind: 'loading' };
}
