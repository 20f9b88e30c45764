import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import { NEW_WORKTREE, NO_WORKTREE } from '@/sync/newSession/start/jorviAgentSpawn';
import { selectedWorktree } from '@/sync/newSession/start/startPlan';
import type { NewSessionForm } from './newSessionForm';

const draft = () => useNewSessionDraft.getState();

export function chooseWorktree(key: string): void {
    draft().setSessionType(key === NO_WORKTREE ? 'simple' : 'worktree');
    draft().setWorktreeKey(key === NO_WORKTREE || key === NEW_WORKTREE ? null : key);
}

/**
 * A worktree belongs to its folder, so another folder or computer begins without one. Clearing only the worktree's key
 * would ask for a new worktree.
 */
function leaveWorktree(): void {
    if (draft().worktreeKey !== null) chooseWorktree(NO_WORKTREE);
}

export function chooseComputer(id: string): void {
    leaveWorktree();
    draft().setMachineId(id);
}

export function chooseFolder(path: string): void {
    leaveWorktree();
    draft().setPath(path);
}

export function chooseProject(projectId: string, { harnesses }: NewSessionForm): void {
    leaveWorktree();
    draft().setProjectId(projectId);
    if (harnesses.some(({ key }) => key === 'kez')) draft().setAgentType('kez');
}

/**
 * Corrects the first choice that is missing or no longer valid. That draws the form again, which calls this function
 * again.
 */
export function settleDraft(form: NewSessionForm): void {
    const { computer, firstComputerId, harness, harnesses, draft: shown } = form;
    if (!computer) {
        // A prompt that was written for a computer goes to another one only by its writer's choice, even if that
        // computer has left the account.
        const isWrittenFor = shown.selectedMachineId !== null && draft().input.trim() !== '';
        if (firstComputerId && !isWrittenFor) chooseComputer(firstComputerId);
        return;
    }
    const usable = harnesses.some(({ key }) => key === harness) ? harness : (harnesses[0]?.key ?? harness);
    if (computer.id !== shown.selectedMachineId) draft().renameMachineId(computer.id);
    else if (usable !== shown.agentType) draft().setAgentType(usable);
    else if (shown.selectedPath === null && shown.selectedProjectId === null) {
        chooseFolder(form.pathRows.find(({ projectId }) => !projectId)?.key ?? '~');
    } else if (!form.allowsNewWorktree && selectedWorktree(shown) === NEW_WORKTREE) chooseWorktree(NO_WORKTREE);
}
