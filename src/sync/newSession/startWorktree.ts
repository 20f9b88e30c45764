import { type CreateWorktreeResult, createWorktree, discardWorktree } from './worktrees';

interface MadeWorktree extends CreateWorktreeResult {
    machineId: string;
    repository: string;
}

/** Worktrees in which nobody works yet, by the request they were made for: who asks again goes on in the same one. */
const unused = new Map<string, MadeWorktree>();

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

export async function discardUnusedWorktree(clientRequestId: string): Promise<void> {
    const held = unused.get(clientRequestId);
    unused.delete(clientRequestId);
    if (held) await discardWorktree(held.machineId, held.repository, held);
}
