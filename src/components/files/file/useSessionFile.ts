import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { tellFailure } from '@/modal/tellFailure';
import { type FileTarget, loadFile, resolveFileTarget, type ShownFile } from '@/sync/files/loadFile';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { useSessionFileCache } from '@/sync/storage/hooks/workingCopyHooks';
import { storage } from '@/sync/storage/storage';
import { ownEntry } from '@/utils/values/ownEntry';

type FileState = { kind: 'loading' } | { kind: 'failed'; error: string } | { kind: 'loaded'; file: ShownFile };

/** What is cached shows at once, and is loaded again on every visit. Of a long file the start may show before the rest. */
export function useSessionFile(
    sessionId: string,
    path: string,
    mayShowStart: boolean,
): { absolutePath: string; state: FileState } {
    const folder = useStore(storage, ({ sessions }) => ownEntry(sessions, sessionId)?.metadata?.path);
    const target = useMemo(() => resolveFileTarget(sessionId, path, folder), [sessionId, path, folder]);
    const cached = useSessionFileCache(sessionId, target.absolutePath);
    const [start, setStart] = useState<{ target: FileTarget; file: ShownFile }>();
    const [shown, setShown] = useState<{ target: FileTarget; file: ShownFile }>();
    // The cache may let go of a file that is open here.
    if (cached && shown?.file !== cached) setShown({ target, file: cached });
    const held = [shown, mayShowStart ? start : undefined].find((each) => each?.target === target);
    const file = cached ?? held?.file ?? null;
    const [error, setError] = useState<string | null>(null);
    // A link may have started the app: the session's folder and keys are then still on their way.
    const isDataReady = useIsDataReady();
    useEffect(() => {
        if (!isDataReady) return;
        const run = new AbortController();
        setError(null);
        void loadFile(target, run.signal, (lines) => setStart({ target, file: lines }))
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
