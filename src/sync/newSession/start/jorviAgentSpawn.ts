import { isSameWorktree } from '@/utils/paths/worktreePath';
import type { JorviAgentTarget } from '../../ops/spawnSession';
import type { SessionWorkspace } from '../places/sessionPlaces';

/** In which working folder a session starts: these, or the path of one that exists. */
export const NO_WORKTREE = '__none__';
export const NEW_WORKTREE = '__new__';

/** Where in its own catalogue the Kez harness starts. Null without a project: then it starts in a folder. */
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
