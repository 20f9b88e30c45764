import { join } from 'node:path';
import { WORKTREE_DIR } from '@/constants/protocol';
import type { ScratchArea } from './scratchArea';
import { runShell } from './shell';

/** The same place and branch as the phone gives its worktrees. */
export async function createWorktree(area: ScratchArea, repository: string, name: string): Promise<string> {
    const added = await runShell(area, `git worktree add -b ${name} "${WORKTREE_DIR}/${name}"`, repository);
    if (!added.success) throw new Error(added.stderr);
    return join(repository, WORKTREE_DIR, name);
}
