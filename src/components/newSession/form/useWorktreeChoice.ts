import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useWorktrees } from '@/hooks/start/useWorktrees';
import { NEW_WORKTREE, NO_WORKTREE } from '@/sync/newSession/start/jorviAgentSpawn';
import { selectedWorktree } from '@/sync/newSession/start/startPlan';
import { isDoubleTap } from '@/utils/input/doubleTap';
import { normalizePathForComparison } from '@/utils/paths/comparePaths';
import { isSameWorktree } from '@/utils/paths/worktreePath';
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
    const { worktrees, isListed, refresh } = useWorktrees(gitMachineId, settledPath, gitMachineId !== null);

    const selection = form.hasWorktrees ? selectedWorktree(draft) : NO_WORKTREE;
    // A project that was picked by name has no folder, and its workspaces all the same.
    const places = usesProject ? form.workspaces : worktrees.map(({ path, branch }) => ({ path, name: branch }));
    const rows = places.map(({ path: subtitle, name: label }): NewSessionPickerItem => {
        // The choice may come from a session, which can have another path to the same worktree.
        const key = isSameWorktree(subtitle, selection) ? selection : subtitle;
        return { key, label, subtitle };
    });
    const create = { key: NEW_WORKTREE, label: usesProject ? 'Create New' : 'new worktree' };
    const none = { key: NO_WORKTREE, label: usesProject ? 'Main' : 'no worktree' };
    const row = [create, none, ...rows].find(({ key }) => key === selection);

    // Rows that have not come yet say nothing: the agent would start in the main checkout.
    const isKnown = form.computer !== null && (usesProject || (isListed && settledPath === path));
    const isMissing = isKnown && !row;
    const soughtAgain = useRef<string>(null);
    useEffect(() => {
        if (!isMissing) return;
        // A worktree may be newer than the list, but not than the sessions that tell of a project's workspaces.
        if (usesProject || soughtAgain.current === selection) {
            soughtAgain.current = null;
            chooseWorktree(NO_WORKTREE);
        } else {
            soughtAgain.current = selection;
            refresh();
        }
    }, [isMissing, selection, usesProject, refresh]);

    // Rows that come or go move the others, and a finger may be on its way to one of them.
    const movedAt = useRef(Number.NEGATIVE_INFINITY);
    // biome-ignore lint/correctness/useExhaustiveDependencies: only their number moves the others
    useLayoutEffect(() => {
        movedAt.current = performance.now();
    }, [rows.length]);
    const hasSettled = () => !isDoubleTap(movedAt.current);

    const fixedRows = form.canMakeWorktree ? [create, none] : [none];
    return { selection, label: row?.label ?? selection, fixedRows, rows, hasSettled, refresh };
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
