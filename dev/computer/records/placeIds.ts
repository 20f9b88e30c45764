import { basename, join } from 'node:path';
import { WORKTREE_DIR } from '@/constants/protocol';

/** A worktree belongs to the project that it was made from. */
export function projectPath(folder: string): string {
    return folder.split(join('/', WORKTREE_DIR, '/'), 1)[0]!;
}

export function projectId(path: string): string {
    return `project-${basename(path)}`;
}

export function workspaceId(folder: string): string {
    return `workspace-${basename(folder)}`;
}
