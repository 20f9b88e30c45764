import { WORKTREE_DIR } from '@/constants/protocol';

/** Stands between a repository and the name of one of its worktrees. */
export const WORKTREE_PATH_MARKER = `/${WORKTREE_DIR}/`;

export function isWorktreePath(path: string): boolean {
    return path.includes(WORKTREE_PATH_MARKER);
}

/** The repository that a worktree belongs to; any other path is its own. */
export function getRepoPath(path: string): string {
    return path.split(WORKTREE_PATH_MARKER, 1)[0] ?? path;
}

/** The name of the innermost worktree that a path is or lies in, which is also the name of its branch. */
export function getWorktreeName(path: string): string {
    const marker = path.lastIndexOf(WORKTREE_PATH_MARKER);
    return marker < 0 ? '' : (path.slice(marker + WORKTREE_PATH_MARKER.length).split('/', 1)[0] ?? '');
}
