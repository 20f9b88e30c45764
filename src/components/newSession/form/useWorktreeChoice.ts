import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useWorktrees } from '@/hooks/start/useWorktrees';
import { NEW_WORKTREE, NO_WORKTREE } from '@/sync/newSession/start/jorviAgentSpawn';
import { selectedWorktree } from '@/sync/newSession/start/startPlan';
import { isDoubleTap } from '@/utils/input/doubleTap';
import { isSameWorktree } from '@/utils/paths/worktreePath';
import type { NewSessionPickerItem } from '../pickers/pickerItems';
import { chooseWorktree } from './draftChanges';
import type { NewSessionForm } from './newSessionForm';

const TYPING_PAUSE_MS = 300;

export type WorktreeChoice = ReturnType<typeof useWorktreeChoice>;

/** The worktrees of the chosen folder with the workspaces of its project, and the choice among them. */
export function useWorktreeChoice(form: NewSessionForm) {
    const { draft, usesProject, gitMachineId, folder, workspaces } = form;
    const settledFolder = useSettledPath(folder);
    const { worktrees, isListed, refresh } = useWorktrees(gitMachineId, settledFolder, gitMachineId !== null);

    const selection = selectedWorktree(draft);
    const others = worktrees.filter(
        ({ path }) => !workspaces.some((workspace) => isSameWorktree(workspace.path, path)),
    );
    const places = [...workspaces, ...others.map(({ path, branch }) => ({ path, name: branch }))];
    const rows = places.map(({ path: subtitle, name: label }): NewSessionPickerItem => {
        // The choice may come from a session, which may write the path of the same worktree in another way.
        const key = isSameWorktree(subtitle, selection) ? selection : subtitle;
        return { key, label, subtitle, isPath: true };
    });
    const create = { key: NEW_WORKTREE, label: usesProject ? 'Create New' : 'new worktree' };
    const none = { key: NO_WORKTREE, label: usesProject ? 'Main' : 'no worktree' };
    const row = [create, none, ...rows].find(({ key }) => key === selection);

    // Until git has listed the folder's worktrees, the chosen one may be among them. Dropping it earlier would start the
    // agent in the main checkout.
    const isKnown = form.computer !== null && (folder === null || (isListed && settledFolder === folder));
    const isMissing = isKnown && !row;
    const soughtAgain = useRef<string>(null);
    useEffect(() => {
        if (!isMissing) return;
        // A new worktree may be missing in an old list, so the list is read once more. A project without a folder has
        // only workspaces: these come from the sessions, which are always up to date.
        if (folder === null || soughtAgain.current === selection) {
            soughtAgain.current = null;
            chooseWorktree(NO_WORKTREE);
        } else {
            soughtAgain.current = selection;
            refresh();
        }
    }, [isMissing, selection, folder, refresh]);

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
