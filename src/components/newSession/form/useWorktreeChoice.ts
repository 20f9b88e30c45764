import { useEffect, useState } from 'react';
import { useWorktrees } from '@/hooks/start/useWorktrees';
import { NEW_WORKTREE, NO_WORKTREE } from '@/sync/newSession/start/jorviAgentSpawn';
import { selectedWorktree } from '@/sync/newSession/start/startPlan';
import { normalizePathForComparison } from '@/utils/paths/comparePaths';
import type { NewSessionPickerItem } from '../pickers/pickerItems';
import { chooseWorktree } from './draftChanges';
import type { NewSessionForm } from './newSessionForm';

const TYPING_PAUSE_MS = 300;

export type WorktreeChoice = ReturnType<typeof useWorktreeChoice>;

/** The worktrees of the chosen folder, or the workspaces of its project, and which of them the session is to work in. */
export function useWorktreeChoice(form: NewSessionForm) {
    const { draft, usesProject, gitMachineId } = form;
    const path = normalizePathForComparison(draft.selectedPath, form.homeDir);
    const settledPath = useSettledPath(path);
    const { worktrees, listedPath, refresh } = useWorktrees(gitMachineId, settledPath, gitMachineId !== null);

    // A project that was picked by name has no folder, and its workspaces all the same.
    const rows: NewSessionPickerItem[] = usesProject
        ? form.workspaces.map(({ key, name, path: subtitle }) => ({ key, label: name, subtitle }))
        : worktrees.map(({ path: key, branch }) => ({ key, label: branch, subtitle: key }));
    const create = { key: NEW_WORKTREE, label: usesProject ? 'Create New' : 'new worktree' };
    const none = { key: NO_WORKTREE, label: usesProject ? 'Main' : 'no worktree' };
    const selection = form.hasWorktrees ? selectedWorktree(draft) : NO_WORKTREE;
    const row = [create, none, ...rows].find(({ key }) => key === selection);

    // Rows that have not come yet say nothing: the agent would start in the main checkout.
    const isListed = form.computer !== null && (usesProject || (path !== null && listedPath === path));
    const isGone = isListed && !row;
    useEffect(() => {
        if (isGone) chooseWorktree(NO_WORKTREE);
    }, [isGone]);

    const fixedRows = form.canMakeWorktree ? [create, none] : [none];
    return { selection, label: row?.label ?? selection, fixedRows, rows, refresh };
}

/** Follows a path that is being typed once the typing pauses; an emptied one at once. */
function useSettledPath(path: string | null): string | null {
    const [settled, setSettled] = useState(path);
    if (path === null && settled !== null) setSettled(null);
    useEffect(() => {
        const timer = setTimeout(() => setSettled(path), TYPING_PAUSE_MS);
        return () => clearTimeout(timer);
    }, [path]);
    return settled;
}
