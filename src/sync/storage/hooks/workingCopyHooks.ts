import { ownEntry } from '@/utils/values/ownEntry';
import type { FileCacheEntry, GitStatus, GitStatusFiles, ProjectFiles } from '../../records';
import type { StorageState } from '../storageState';
import { useStorage } from './useStorage';

function usePathEntry<Entry>(sessionId: string, select: (state: StorageState) => Record<string, Entry | null>) {
    return useStorage((state) => {
        const pathKey = state.getSessionPathKey(sessionId);
        return (pathKey === null ? null : select(state)[pathKey]) ?? null;
    });
}

export function useSessionGitStatus(sessionId: string): GitStatus | null {
    return usePathEntry(sessionId, (state) => state.pathGitStatus);
}

/**
 * A new value means that the folder's files may be others than before. Git's summary does not always tell: a tool may
 * have left as many files and lines as there were.
 */
export function useFilesChangedAt(sessionId: string): number {
    const rewrittenAt = usePathEntry(sessionId, (state) => state.pathRewrittenAt);
    return Math.max(useSessionGitStatus(sessionId)?.lastUpdatedAt ?? 0, rewrittenAt ?? 0);
}

export function useSessionGitStatusFiles(sessionId: string): GitStatusFiles | null {
    return usePathEntry(sessionId, (state) => state.pathGitStatusFiles);
}

/** Null if git lists none, undefined as long as it has told nothing. */
export function useSessionProjectFiles(sessionId: string): ProjectFiles | null | undefined {
    return useStorage((state) => ownEntry(state.pathProjectFiles, state.getSessionPathKey(sessionId) ?? ''));
}

export function useSessionFileCache(sessionId: string, filePath: string): FileCacheEntry | null {
    return useStorage((state) => ownEntry(ownEntry(state.sessionFileCache, sessionId) ?? {}, filePath) ?? null);
}
