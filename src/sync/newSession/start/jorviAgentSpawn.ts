import { isSameWorktree } from '@/utils/paths/worktreePath';
import type { JorviAgentTarget } from '../../ops/spawnSession';
import type { SessionWorkspace } from '../places/sessionPlaces';

/** The working folder in which a session starts is one of these values or the path of an existing worktree. */
export const NO_WORKTREE = '__none__';
export const NEW_WORKTREE = '__new__';

/** Where the Kez harness starts in its own catalogue. Null if no project is given: then it starts in a folder. */
export function resolveJorviAgentSpawnTarget({
    projectId: givenId,
    workspaceSelection,
    workspaces,
}: {
    projectId: string | null | undefined;
    workspaceSelection: string;
    workspaces: readonly Pick<SessionWorkspace, 'id' | 'path'>[];
}): JorviAgentTarget | null {
    const projectId = givenId?.trim();
    if (!projectId) return null;
    if (workspaceSelection === NEW_WORKTREE) return { kind: 'newWorkspace', projectId };
    if (workspaceSelection === NO_WORKTREE) return { kind: 'project', id: projectId };
    const workspace = workspaces.find(({ path }) => isSameWorktree(path, workspaceSelection));
    if (!workspace) throw new Error('The selected Ombrix Agent workspace is no longer available.');
    return { kind: 'workspace', id: workspace.id };
}
