import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { tellFailure } from '@/modal/tellFailure';
import { loadFile, resolveFileTarget } from '@/sync/files/loadFile';
import type { FileCacheEntry } from '@/sync/records';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { useSessionFileCache } from '@/sync/storage/hooks/workingCopyHooks';
import { storage } from '@/sync/storage/storage';
import { ownEntry } from '@/utils/values/ownEntry';

type FileState = { kind: 'loading' } | { kind: 'failed'; error: string } | { kind: 'loaded'; file: FileCacheEntry };

/** What is cached shows at once, and is loaded again on every visit. */
export function useSessionFile(sessionId: string, path: string): { absolutePath: string; state: FileState } {
    const folder = useStore(storage, ({ sessions }) => ownEntry(sessions, sessionId)?.metadata?.path);
    const target = useMemo(() => resolveFileTarget(sessionId, path, folder), [sessionId, path, folder]);
    const file = useSessionFileCache(sessionId, target.absolutePath);
    const [error, setError] = useState<string | null>(null);
    // A link may have started the app: the session's folder and keys are then still on their way.
    const isDataReady = useIsDataReady();
    useEffect(() => {
        if (!isDataReady) return;
        const run = new AbortController();
        setError(null);
        void loadFile(target, run.signal)
            .catch((cause) => {
                console.error('Failed to load file:', cause);
                return 'Failed to load file';
            })
            .then((failure) => {
                if (failure === null || run.signal.aborted) return;
                setError(failure);
                tellFailure(failure);
            });
        return () => run.abort();
    }, [target, isDataReady]);
    const { absolutePath } = target;
    if (error !== null) return { absolutePath, state: { kind: 'failed', error } };
    return { absolutePath, state: file ? { kind: 'loaded', file } : { kind: 'loading' } };
}
