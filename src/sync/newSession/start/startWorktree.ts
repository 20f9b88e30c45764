import { isSameWorktree } from '@/utils/paths/worktreePath';
import { type CreateWorktreeResult, createWorktree, discardWorktree, isWorktreeClean } from '../places/worktrees';

interface MadeWorktree extends CreateWorktreeResult {
    machineId: string;
    repository: string;
}

/**
 * Worktrees in which nobody works yet, by the id of the request that they were made for. A repeated request gets the
 * same worktree.
 */
const unused = new Map<string, MadeWorktree>();
/** Worktrees that are about to be removed, while they are checked for work. */
const leaving = new Set<MadeWorktree>();

export async function worktreeForRequest(
    clientRequestId: string,
    machineId: string,
    repository: string,
): Promise<CreateWorktreeResult> {
    const held = unused.get(clientRequestId);
    if (held) return held;
    const made = await createWorktree(machineId, repository);
    if (made.success) unused.set(clientRequestId, { ...made, machineId, repository });
    return made;
}

/** Called when somebody may work in the request's worktree. It then stays, whatever becomes of the request. */
export function keepWorktree(clientRequestId: string): void {
    unused.delete(clientRequestId);
}

/** Keeps the worktree in a folder that somebody has chosen, whichever start has made it. */
export function keepWorktreeAt(folder: string): void {
    const holdsFolder = ({ worktreePath }: MadeWorktree) => isSameWorktree(worktreePath, folder);
    for (const [clientRequestId, held] of unused) if (holdsFolder(held)) unused.delete(clientRequestId);
    for (const held of leaving) if (holdsFolder(held)) leaving.delete(held);
}

/** Removes the request's worktree, unless there is any work in it. */
export async function discardUnusedWorktree(clientRequestId: string): Promise<void> {
    const held = unused.get(clientRequestId);
    if (!held) return;
    unused.delete(clientRequestId);
    leaving.add(held);
    const isClean = await isWorktreeClean(held.machineId, held.worktreePath);
    const isStillUnused = leaving.delete(held);
    if (isClean && isStillUnused) await discardWorktree(held.machineId, held.repository, held);
}
