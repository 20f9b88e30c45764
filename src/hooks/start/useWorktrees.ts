import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { WorktreeList } from '@/sync/newSession/places/worktreeList';
import type { WorktreeEntry } from '@/sync/newSession/places/worktrees';

/** The worktrees of a folder on a computer, listed anew with each change. */
export function useWorktrees(
    machineId: string | null,
    path: string | null,
    enabled: boolean,
): { worktrees: readonly WorktreeEntry[]; listedPath: string | null; refresh: () => void } {
    const [list] = useState(() => new WorktreeList());
    useEffect(() => {
        list.show(enabled ? machineId : null, path);
        return list.leave;
    }, [list, machineId, path, enabled]);
    return { worktrees: useStore(list.entries), listedPath: useStore(list.listedPath), refresh: list.refresh };
}
