import { useEffect } from 'react';
import { prefetchFiles } from '@/sync/files/prefetchFiles';
import type { GitStatusFiles } from '@/sync/records';

export function usePrefetchFileContents(sessionId: string, changes: GitStatusFiles | null): void {
    useEffect(() => {
        if (!changes) return;
        const run = new AbortController();
        void prefetchFiles(sessionId, changes, run.signal);
        return () => run.abort();
    }, [sessionId, changes]);
}
