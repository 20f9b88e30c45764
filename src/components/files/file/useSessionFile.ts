import { useMemo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { tellFailure } from '@/modal/tellFailure';
import { cachedFile, type FileTarget, loadFile, resolveFileTarget, type ShownFile } from '@/sync/files/loadFile';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { useSessionFileCache } from '@/sync/storage/hooks/workingCopyHooks';
import { storage } from '@/sync/storage/storage';
import { ownEntry } from '@/utils/values/ownEntry';
import { useAskWhileShown } from '../useAskWhileShown';
import { silenceOf } from '../useSilence';

type FileState =
    | { kind: 'loading' }
    | { kind: 'failed'; error: string }
    /** `error`: why it may be old, or why the rest did not come. */
    | { kind: 'loaded'; file: ShownFile; isStart: boolean; error: string | null };

/**
 * What is cached shows at once, and is loaded again whenever the screen comes to the front, and when the line or the
 * computer is back. Of a long file the start may show before the rest.
 */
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
    const told = useRef<string>(undefined);
    const [failure, setFailure] = useState<{ target: FileTarget; error: string }>();
    // A link may have started the app: the session's folder and keys are then still on their way. Nobody asks for one that is deleted.
    const isHeld = useStore(storage, ({ sessions }) => ownEntry(sessions, sessionId) !== undefined);
    const canAsk = useIsDataReady() && isHeld;
    useAskWhileShown(sessionId, [canAsk, folder, path].join('\n'), () => {
        if (!canAsk) return;
        const run = new AbortController();
        setFailure(undefined);
        void loadFile(target, run.signal, (lines) => setStart({ target, file: lines }))
            .catch((cause) => {
                console.error('Failed to load file:', cause);
                return 'Failed to load file';
            })
            .then((error) => {
                if (run.signal.aborted || error === null) return;
                setFailure({ target, error });
                // The page says by itself that nobody answers, or that what it shows may be old.
                const isSaid = cachedFile(target) || silenceOf(storage.getState(), sessionId);
                if (isSaid || told.current === error) return;
                told.current = error;
                tellFailure(error);
            });
        return () => run.abort();
    });
    const error = failure?.target === target ? failure.error : null;
    const { absolutePath } = target;
    if (file) return { absolutePath, state: { kind: 'loaded', file, isStart: file === start?.file, error } };
    return { absolutePath, state: error === null ? { kind: 'loading' } : { kind: 'failed', error } };
}
