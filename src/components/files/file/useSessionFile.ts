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
    /** `error` says why the file may be outdated, or why its rest did not arrive. */
    | { kind: 'loaded'; file: ShownFile; isStart: boolean; error: string | null };

/**
 * Loads a file from the session's computer. What is cached shows at once. The file is loaded again whenever the screen
 * comes to the front, and when the phone's connection or the computer is back. The start of a long file may show before
 * the rest.
 */
export function useSessionFile(
    sessionId: string,
    path: string,
    mayShowStart: boolean,
): { absolutePath: string; state: FileState; retry: () => void } {
    const folder = useStore(storage, ({ sessions }) => ownEntry(sessions, sessionId)?.metadata?.path);
    const target = useMemo(() => resolveFileTarget(sessionId, path, folder), [sessionId, path, folder]);
    const cached = useSessionFileCache(sessionId, target.absolutePath);
    const [start, setStart] = useState<{ target: FileTarget; file: ShownFile }>();
    const [shown, setShown] = useState<{ target: FileTarget; file: ShownFile }>();
    // The file is also kept here, since the cache may drop a file that is still open.
    if (cached && shown?.file !== cached) setShown({ target, file: cached });
    const held = [shown, mayShowStart ? start : undefined].find((each) => each?.target === target);
    const file = cached ?? held?.file ?? null;
    const told = useRef<string>(undefined);
    const [failure, setFailure] = useState<{ target: FileTarget; error: string }>();
    // If a link has started the app, the session's folder and keys are still on their way. For a deleted session nobody
    // is asked.
    const isHeld = useStore(storage, ({ sessions }) => ownEntry(sessions, sessionId) !== undefined);
    const canAsk = useIsDataReady() && isHeld;
    const [tries, setTries] = useState(0);
    const retry = () => setTries((count) => count + 1);
    useAskWhileShown(sessionId, [canAsk, folder, path, tries].join('\n'), () => {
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
                // The page itself says if nobody answers, or if the file may be outdated. Then no dialog is needed.
                const isSaid = cachedFile(target) || silenceOf(storage.getState(), sessionId);
                if (isSaid || told.current === error) return;
                told.current = error;
                tellFailure(error);
            });
        return () => run.abort();
    });
    const error = failure?.target === target ? failure.error : null;
    const { absolutePath } = target;
    if (file) return { absolutePath, state: { kind: 'loaded', file, isStart: file === start?.file, error }, retry };
    return { absolutePath, state: error === null ? { kind: 'loading' } : { kind: 'failed', error }, retry };
}
