import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import { getRepoPath, getWorktreeFolder } from '@/utils/paths/worktreePath';
import type { WorkspaceOrigin } from '../../storage/sessionList/projectWorktrees';
import type { SessionRowData } from '../../storage/sessionList/sessionRowData';
import { useNewSessionDraft } from '../newSessionDraft';

// For buttons in the session lists: they fill in where the next session works, and then open the form.

/** Fills in a new worktree of the same repository or project. */
export function draftNewWorkspace({ machineId, projectId, path }: WorkspaceOrigin): void {
    const draft = useNewSessionDraft.getState();
    draft.setMachineId(machineId);
    if (projectId === null) {
        draft.setPath(path);
    } else {
        // No other harness knows where the project is.
        draft.setAgentType('kez');
        draft.setProjectId(projectId);
    }
    draft.setSessionType('worktree');
    draft.setWorktreeKey(null);
}

/** Fills in the folder of a session, or the worktree that contains this folder. */
export function draftSamePlace({ machineId, homeDir, path }: SessionRowData): void {
    const draft = useNewSessionDraft.getState();
    const folder = path ?? '';
    const worktree = getWorktreeFolder(folder);
    const root = getRepoPath(folder);
    if (machineId) draft.setMachineId(machineId);
    if (root) draft.setPath(formatPathRelativeToHome(root, homeDir));
    draft.setSessionType(worktree ? 'worktree' : 'simple');
    draft.setWorktreeKey(worktree || null);
}
