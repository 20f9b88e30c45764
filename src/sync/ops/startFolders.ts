import { isSameWorktree } from '@/utils/paths/worktreePath';

/** The folders in which this phone is starting agents, for each start. Their sessions may not be listed yet. */
const startFolders = new Set<readonly string[]>();

/** Call it for whatever starts an agent in one of these folders. The start ends with `course`. */
export function noteStart(folders: readonly string[], course: Promise<unknown>): void {
    startFolders.add(folders);
    const end = () => startFolders.delete(folders);
    course.then(end, end);
}

export const isStartingIn = (worktree: string): boolean =>
    [...startFolders].flat().some((folder) => isSameWorktree(worktree, folder));
