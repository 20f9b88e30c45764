import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { prefetchFiles } from '@/sync/files/prefetchFiles';

/** Prefetches the files that a list has in sight, while its screen is in front. Returns the way to tell which they are. */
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
