import { join } from 'node:path';
import { WORKTREE_DIR } from '@/constants/protocol';
import type { ScratchArea } from './scratchArea';
import { runShell } from './shell';

/** Creates a worktree in the folder and on the branch that the phone would choose for this name. */
export async function createWorktree(area: ScratchArea, repository: string, name: string): Promise<string> {
    const added = await runShell(area, `git worktree add -b ${name} "${WORKTREE_DIR}/${name}"`, repository);
    if (!added.success) throw new Error(added.stderr);
    return join(repository, WORKTREE_DIR, name);
}
