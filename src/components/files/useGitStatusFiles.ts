import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { getGitStatusFiles } from '@/sync/files/gitStatusFiles';
import type { GitStatusFiles } from '@/sync/records';
import { useSocketStatus } from '@/sync/storage/hooks/accountHooks';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { useSessionGitStatusFiles } from '@/sync/storage/hooks/workingCopyHooks';
import { storage } from '@/sync/storage/storage';
import { useSessionPathKey } from './useSessionPathKey';

/**
 * The changed files of a session's folder, loaded again whenever the screen comes to the front or the line comes back.
 * Without a list it is loading from its first frame, so that no screen says "no repository" before git was asked.
 */
export function useGitStatusFiles(
    sessionId: string,
    enabled = true,
): { data: GitStatusFiles | null; isLoading: boolean } {
    const data = useSessionGitStatusFiles(sessionId);
    const pathKey = useSessionPathKey(sessionId);
    const isDataReady = useIsDataReady();
    const isConnected = useSocketStatus().status === 'connected';
    const [answeredKey, setAnsweredKey] = useState<string | null>(null);
    useFocusEffect(
        useCallback(() => {
            if (!enabled || !pathKey) return;
            // A list that is being read does not go with the line.
            if (!isConnected && storage.getState().pathGitStatusFiles[pathKey]) return;
            setAnsweredKey(null);
            void getGitStatusFiles(sessionId).then((files) => {
                storage.getState().applyGitStatusFiles(pathKey, files);
                setAnsweredKey(pathKey);
            });
        }, [sessionId, enabled, pathKey, isConnected]),
    );
    return { data, isLoading: enabled && !data && (pathKey ? answeredKey !== pathKey : !isDataReady) };
}
