import { useState } from 'react';
import { useFilesChangedAt } from '@/sync/storage/hooks/workingCopyHooks';
import { useAskWhileShown } from '../useAskWhileShown';
import { useSessionPathKey } from '../useSessionPathKey';

/**
 * Loads a list whenever its screen comes to the front, when the phone's connection or the computer is back, and when
 * git's summary says that it may have changed. Returns whether the first load is still running.
 *
 * A list is stored even if the next load has begun meanwhile: beside a working agent each load may be overtaken before a
 * slow line has brought its list, and then none would ever show. So `load` has to answer in the order of its calls.
 */
export function useFollowWorkingCopy<List>(
    sessionId: string,
    load: (sessionId: string) => Promise<List>,
    store: (pathKey: string, list: List) => void,
): boolean {
    const pathKey = useSessionPathKey(sessionId);
    const changedAt = useFilesChangedAt(sessionId);
    const [answeredKey, setAnsweredKey] = useState<string | null>(null);
    useAskWhileShown(sessionId, [pathKey, changedAt].join(), () => {
        if (!pathKey) return;
        let isCurrent = true;
        void load(sessionId).then((list) => {
            store(pathKey, list);
            if (isCurrent) setAnsweredKey(pathKey);
        });
        return () => {
            isCurrent = false;
        };
    });
    return pathKey !== null && answeredKey !== pathKey;
}
