import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { WorktreeList } from '@/sync/newSession/places/worktreeList';
import type { WorktreeEntry } from '@/sync/newSession/places/worktrees';

/**
 * The worktrees of a folder on a computer, which are listed anew when a parameter changes. `isListed` tells whether
 * these are all worktrees of the folder.
 */
export function useWorktrees(
    machineId: string | null,
    path: string | null,
    enabled: boolean,
): { worktrees: readonly WorktreeEntry[]; isListed: boolean; refresh: () => void } {
    const [list] = useState(() => new WorktreeList());
    useEffect(() => {
        list.show(enabled ? machineId : null, path);
        return list.leave;
    }, [list, machineId, path, enabled]);
    const listed = useStore(list.listed);
    const isListed = listed !== null && listed.machineId === machineId && listed.path === path;
    return { worktrees: useStore(list.entries), isListed, refresh: list.refresh };
}
