import { deepEqual } from '@/utils/values/deepEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import type { FileCacheEntry, GitStatus, GitStatusFiles, ProjectFiles } from '../../records';
import type { StateAccess } from '../storageState';

/**
 * What is known of the folders in which sessions work. Sessions of one computer and folder share an entry under the
 * key that `getSessionPathKey` gives. Null says that the last look failed or found no working copy.
 */
export interface WorkingCopySlice {
    pathGitStatus: Record<string, GitStatus | null>;
    pathGitStatusFiles: Record<string, GitStatusFiles | null>;
    pathProjectFiles: Record<string, ProjectFiles | null>;
    /** Session id, then the file's path. */
    sessionFileCache: Record<string, Record<string, FileCacheEntry>>;

    getSessionPathKey: (sessionId: string) => string | null;
    applyGitStatus: (pathKey: string, status: GitStatus | null) => void;
    applyGitStatusFiles: (pathKey: string, files: GitStatusFiles | null) => void;
    applyProjectFiles: (pathKey: string, files: ProjectFiles | null) => void;
    applyFileCache: (
        sessionId: string,
        filePath: string,
        content: string,
        diff: string | null,
        isBinary: boolean,
    ) => void;
}

export function createWorkingCopySlice({ get, change }: StateAccess): WorkingCopySlice {
    return {
        pathGitStatus: {},
        pathGitStatusFiles: {},
        pathProjectFiles: {},
        sessionFileCache: {},

        getSessionPathKey: (sessionId) => {
            const metadata = ownEntry(get().sessions, sessionId)?.metadata;
            return metadata?.machineId && metadata.path ? `${metadata.machineId}:${metadata.path}` : null;
        },
        applyGitStatus: (pathKey, status) => change({ pathGitStatus: { ...get().pathGitStatus, [pathKey]: status } }),
        applyGitStatusFiles: (pathKey, files) => {
            const { pathGitStatusFiles } = get();
            if (deepEqual(pathGitStatusFiles[pathKey] ?? null, files)) return;
            change({ pathGitStatusFiles: { ...pathGitStatusFiles, [pathKey]: files } });
        },
        applyProjectFiles: (pathKey, files) =>
            change({ pathProjectFiles: { ...get().pathProjectFiles, [pathKey]: files } }),
        applyFileCache: (sessionId, filePath, content, diff, isBinary) => {
            const { sessionFileCache } = get();
            const entry = { content, diff, isBinary, cachedAt: Date.now() };
            change({
                sessionFileCache: {
                    ...sessionFileCache,
                    [sessionId]: { ...sessionFileCache[sessionId], [filePath]: entry },
                },
            });
        },
    };
}
