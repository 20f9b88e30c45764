import { useEffect, useState } from 'react';
import { useSessionGitStatus, useSessionRewrittenAt } from '@/sync/storage/hooks/workingCopyHooks';
import { useSessionPathKey } from '../useSessionPathKey';

/**
 * Loads a list now and whenever git's summary tells that it may be another one, and tells whether the first load is still under
 * way. An answer that a newer load has overtaken is dropped. Both functions must keep their identity.
 */
export function useFollowWorkingCopy<List>(
    sessionId: string,
    load: (sessionId: string) => Promise<List>,
    store: (pathKey: string, list: List) => void,
): boolean {
    const pathKey = useSessionPathKey(sessionId);
    const changedAt = useSessionGitStatus(sessionId)?.lastUpdatedAt;
    const rewrittenAt = useSessionRewrittenAt(sessionId);
    const [answeredKey, setAnsweredKey] = useState<string | null>(null);
    // biome-ignore lint/correctness/useExhaustiveDependencies: another summary is the reason to load again
    useEffect(() => {
        if (!pathKey) return;
        let isCurrent = true;
        void load(sessionId).then((list) => {
            if (!isCurrent) return;
            store(pathKey, list);
            setAnsweredKey(pathKey);
        });
        return () => {
            isCurrent = false;
        };
    }, [sessionId, pathKey, changedAt, rewrittenAt, load, store]);
    return pathKey !== null && answeredKey !== pathKey;
}
