import { isSameWorktree } from '@/utils/paths/worktreePath';
import { type CreateWorktreeResult, createWorktree, discardWorktree, isWorktreeClean } from '../places/worktrees';

interface MadeWorktree extends CreateWorktreeResult {
    machineId: string;
    repository: string;
}

/** Worktrees in which nobody works yet, by the request they were made for: who asks again goes on in the same one. */
const unused = new Map<string, MadeWorktree>();
/** Those that are being looked at for the last time. */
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

/** Somebody may work in it: it stays, whatever becomes of the request. */
export function keepWorktree(clientRequestId: string): void {
    unused.delete(clientRequestId);
}

/** A folder that somebody has chosen is in use, whichever start made it. */
export function keepWorktreeAt(folder: string): void {
    const holdsFolder = ({ worktreePath }: MadeWorktree) => isSameWorktree(worktreePath, folder);
    for (const [clientRequestId, held] of unused) if (holdsFolder(held)) unused.delete(clientRequestId);
    for (const held of leaving) if (holdsFolder(held)) leaving.delete(held);
}

/** Where anything has been done, it stays. */
export async function discardUnusedWorktree(clientRequestId: string): Promise<void> {
    const held = unused.get(clientRequestId);
    if (!held) return;
    unused.delete(clientRequestId);
    leaving.add(held);
    const isClean = await isWorktreeClean(held.machineId, held.worktreePath);
    const isStillUnused = leaving.delete(held);
    if (isClean && isStillUnused) await discardWorktree(held.machineId, held.repository, held);
}
