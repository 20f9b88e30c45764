import { folderKey } from '@/utils/paths/windowsPath';
import { deepEqual } from '@/utils/values/deepEqual';
import { ownEntry } from '@/utils/values/ownEntry';
import type { FileCacheEntry, GitStatus, GitStatusFiles, ProjectFiles } from '../../records';
import type { StateAccess } from '../storageState';

/**
 * What is known of the folders in which sessions work. Sessions with the same computer and folder share an entry, under
 * the key that `getSessionPathKey` returns. Null means that the folder is no working copy; without an entry nobody
 * knows yet.
 */
export interface WorkingCopySlice {
    pathGitStatus: Record<string, GitStatus | null>;
    /** When a tool may last have changed files although git's counts stayed the same. */
    pathRewrittenAt: Record<string, number>;
    pathGitStatusFiles: Record<string, GitStatusFiles | null>;
    pathProjectFiles: Record<string, ProjectFiles | null>;
    /** By session id, then by the file's path. */
    sessionFileCache: Record<string, Record<string, FileCacheEntry>>;

    getSessionPathKey: (sessionId: string) => string | null;
    applyGitStatus: (pathKey: string, status: GitStatus | null, isAfterTool?: boolean) => void;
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

/** The limit for all cached files together, in characters. */
const MOST_CACHED = 16 * 1024 * 1024;
const lettersOf = ({ content, diff }: FileCacheEntry) => content.length + (diff?.length ?? 0);

type FileCache = WorkingCopySlice['sessionFileCache'];

/** Drops the files that were cached first, but never the newest, which is about to be shown. */
function withinLimit(cache: FileCache, newest: FileCacheEntry): FileCache {
    const entries = Object.values(cache).flatMap((files) => Object.values(files));
    let letters = entries.reduce((sum, entry) => sum + lettersOf(entry), 0);
    if (letters <= MOST_CACHED) return cache;
    const dropped = new Set<FileCacheEntry>();
    for (const entry of entries.sort((a, b) => a.cachedAt - b.cachedAt)) {
        if (letters <= MOST_CACHED) break;
        if (entry === newest) continue;
        letters -= lettersOf(entry);
        dropped.add(entry);
    }
    const kept = (files: Record<string, FileCacheEntry>) =>
        Object.fromEntries(Object.entries(files).filter(([, entry]) => !dropped.has(entry)));
    return Object.fromEntries(Object.entries(cache).map(([sessionId, files]) => [sessionId, kept(files)]));
}

export function createWorkingCopySlice({ get, change }: StateAccess): WorkingCopySlice {
    return {
        pathGitStatus: {},
        pathRewrittenAt: {},
        pathGitStatusFiles: {},
        pathProjectFiles: {},
        sessionFileCache: {},

        getSessionPathKey: (sessionId) => {
            const metadata = ownEntry(get().sessions, sessionId)?.metadata;
            return metadata?.machineId && metadata.path ? `${metadata.machineId}:${folderKey(metadata.path)}` : null;
        },
        applyGitStatus: (pathKey, status, isAfterTool = false) => {
            const { pathGitStatus, pathRewrittenAt } = get();
            const held = pathGitStatus[pathKey];
            // While an agent works, git is asked every few seconds, and may answer the same.
            if (!held || !status || !deepEqual({ ...held, lastUpdatedAt: status.lastUpdatedAt }, status)) {
                change({ pathGitStatus: { ...pathGitStatus, [pathKey]: status } });
            } else if (isAfterTool) {
                change({ pathRewrittenAt: { ...pathRewrittenAt, [pathKey]: status.lastUpdatedAt } });
            }
        },
        applyGitStatusFiles: (pathKey, files) => {
            const { pathGitStatusFiles } = get();
            if (deepEqual(pathGitStatusFiles[pathKey], files)) return;
            change({ pathGitStatusFiles: { ...pathGitStatusFiles, [pathKey]: files } });
        },
        applyProjectFiles: (pathKey, files) =>
            change({ pathProjectFiles: { ...get().pathProjectFiles, [pathKey]: files } }),
        applyFileCache: (sessionId, filePath, content, diff, isBinary) => {
            const { sessionFileCache } = get();
            const entry = { content, diff, isBinary, cachedAt: Date.now() };
            const files = { ...sessionFileCache[sessionId], [filePath]: entry };
            change({ sessionFileCache: withinLimit({ ...sessionFileCache, [sessionId]: files }, entry) });
        },
    };
}
