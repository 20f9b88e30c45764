import { WORKTREE_DIR } from '@/constants/protocol';
import { folderKey } from './windowsPath';

/** Stands between a repository and the name of one of its worktrees. */
export const WORKTREE_PATH_MARKER = `/${WORKTREE_DIR}/`;

/**
 * A session that began in a terminal on Windows names its folder with "\". Positions in the result also hold in `path`.
 */
const withSlashes = (path: string) => path.replaceAll('\\', '/');

export function isWorktreePath(path: string): boolean {
    return withSlashes(path).includes(WORKTREE_PATH_MARKER);
}

/** The repository that a worktree belongs to; any other path is its own. */
export function getRepoPath(path: string): string {
    const marker = withSlashes(path).indexOf(WORKTREE_PATH_MARKER);
    return marker < 0 ? path : path.slice(0, marker);
}

/** The folder of the innermost worktree that a path is or lies in; empty outside of worktrees. */
export function getWorktreeFolder(path: string): string {
    const slashed = withSlashes(path);
    const marker = slashed.lastIndexOf(WORKTREE_PATH_MARKER);
    if (marker < 0) return '';
    const end = slashed.indexOf('/', marker + WORKTREE_PATH_MARKER.length);
    return end < 0 ? path : path.slice(0, end);
}

/** The name of the innermost worktree, which is also the name of its branch. */
export function getWorktreeName(path: string): string {
    return withSlashes(getWorktreeFolder(path)).split('/').at(-1) ?? '';
}

/**
 * Whether both paths are, or lie in, one worktree of the same repository. A folder has several paths, through links and on
 * Windows, but its name is the same in each.
 */
export function isSameWorktree(path: string, other: string): boolean {
    return (
        folderKey(path) === folderKey(other) ||
        (isWorktreePath(path) && getWorktreeName(path) === getWorktreeName(other))
    );
}
