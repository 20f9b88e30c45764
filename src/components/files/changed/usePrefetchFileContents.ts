import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { prefetchFiles } from '@/sync/files/prefetchFiles';

/**
 * Loads the files that are in sight in a list in advance, while the list's screen is in front. Returns the function
 * that takes their paths.
 */
export function usePrefetchFileContents(sessionId: string): (paths: readonly string[]) => void {
    const [inSight, setInSight] = useState<readonly string[]>([]);
    useFocusEffect(
        useCallback(() => {
            const run = new AbortController();
            void prefetchFiles(sessionId, inSight, run.signal);
            return () => run.abort();
        }, [sessionId, inSight]),
    );
    return setInSight;
}
