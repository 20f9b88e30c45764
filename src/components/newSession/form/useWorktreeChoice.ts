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

/** The worktrees of the chosen folder, or the workspaces of its project, and the choice among them. */
export function useWorktreeChoice(form: NewSessionForm) {
    const { draft, usesProject, gitMachineId } = form;
    const path = normalizePathForComparison(draft.selectedPath, form.homeDir);
    const settledPath = useSettledPath(path);
    const { worktrees, isListed, refresh } = useWorktrees(gitMachineId, settledPath, gitMachineId !== null);

    const selection = form.hasWorktrees ? selectedWorktree(draft) : NO_WORKTREE;
    // A project that was picked by name has no folder, but it does have workspaces.
    const places = usesProject ? form.workspaces : worktrees.map(({ path, branch }) => ({ path, name: branch }));
    const rows = places.map(({ path: subtitle, name: label }): NewSessionPickerItem => {
        // The choice may come from a session, which may write the path of the same worktree in another way.
        const key = isSameWorktree(subtitle, selection) ? selection : subtitle;
        return { key, label, subtitle };
    });
    const create = { key: NEW_WORKTREE, label: usesProject ? 'Create New' : 'new worktree' };
    const none = { key: NO_WORKTREE, label: usesProject ? 'Main' : 'no worktree' };
    const row = [create, none, ...rows].find(({ key }) => key === selection);

    // A choice is missing only if all rows have come. Dropping it earlier would start the agent in the main checkout.
    const isKnown = form.computer !== null && (usesProject || (isListed && settledPath === path));
    const isMissing = isKnown && !row;
    const soughtAgain = useRef<string>(null);
    useEffect(() => {
        if (!isMissing) return;
        // A new worktree may be missing in an old list, so the list is read once more. A project's workspaces come from
        // the sessions, which are always up to date.
        if (usesProject || soughtAgain.current === selection) {
            soughtAgain.current = null;
            chooseWorktree(NO_WORKTREE);
        } else {
            soughtAgain.current = selection;
            refresh();
        }
    }, [isMissing, selection, usesProject, refresh]);

    // Rows that come or go move the other rows, and a finger may be on its way to one of them.
    const movedAt = useRef(Number.NEGATIVE_INFINITY);
    // biome-ignore lint/correctness/useExhaustiveDependencies: only their number moves the others
    useLayoutEffect(() => {
        movedAt.current = performance.now();
    }, [rows.length]);
    const hasSettled = () => !isDoubleTap(movedAt.current);

    const fixedRows = form.canMakeWorktree ? [create, none] : [none];
    return { selection, label: row?.label ?? selection, fixedRows, rows, hasSettled, refresh };
}

/** The path as it was when the typing last paused. An emptied path counts at once. */
function useSettledPath(path: string | null): string | null {
    const [settled, setSettled] = useState(path);
    if (path === null && settled !== null) setSettled(null);
    useEffect(() => {
        const timer = setTimeout(() => setSettled(path), TYPING_PAUSE_MS);
        return () => clearTimeout(timer);
    }, [path]);
    return settled;
}
