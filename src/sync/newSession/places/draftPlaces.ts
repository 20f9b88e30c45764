import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import { getRepoPath, getWorktreeFolder } from '@/utils/paths/worktreePath';
import type { WorkspaceOrigin } from '../../storage/sessionList/projectWorktrees';
import type { SessionRowData } from '../../storage/sessionList/sessionRowData';
import { useNewSessionDraft } from '../newSessionDraft';

// Buttons of the lists fill in where the next session works, and then open the form.

/** A new worktree of the same repository or project. */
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

/** The same folder, or the worktree that it lies in. */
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
