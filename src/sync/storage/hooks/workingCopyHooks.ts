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
 * The time at which a tool may last have changed files without changing git's counts. A new value means that diffs may
 * be outdated.
 */
export function useSessionRewrittenAt(sessionId: string): number | null {
    return usePathEntry(sessionId, (state) => state.pathRewrittenAt);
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
