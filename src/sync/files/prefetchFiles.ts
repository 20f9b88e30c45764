import { metadataOf } from '../ops/sessionMetadata';
import type { GitStatusFiles } from '../records';
import { hasBinaryExtension } from './fileKinds';
import { cachedFile, loadFile, resolveFileTarget } from './loadFile';
import { spellListedPath } from './sessionFileLinks';

const WORKERS = 3;

/** Loads the changed files in silence, so that they open at once. The signal lets the loads that are under way end. */
export async function prefetchFiles(sessionId: string, changes: GitStatusFiles, signal: AbortSignal): Promise<void> {
    const folder = metadataOf(sessionId)?.path;
    if (!folder) return;
    const paths = new Set<string>();
    for (const { status, fullPath } of changes.stagedFiles.concat(changes.unstagedFiles)) {
        if (status !== 'deleted' && !hasBinaryExtension(fullPath)) paths.add(fullPath);
    }
    const queue = paths.values();
    const work = async () => {
        for (let next = queue.next(); !next.done && !signal.aborted; next = queue.next()) {
            const target = resolveFileTarget(sessionId, spellListedPath(next.value), folder);
            if (!cachedFile(target)) await loadFile(target).catch(() => {});
        }
    };
    await Promise.all(Array.from({ length: WORKERS }, work));
}
