/*
 * Answers questions about a session's workspace from the store: which one it is in, how many tabs
 * it has and which tab comes next. All of them go through `selectWorktree`, so without grouping by
 * project there is no workspace, no summary and no successor.
 */
import { usePendingChatRecords } from '@/hooks/start/usePendingChat';
import { listChatsBeside } from '@/sync/newSession/pendingChats';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { findProjectWorktree } from '@/sync/storage/sessionList/projectWorktrees';
import type { StorageState } from '@/sync/storage/storageState';
import { neighbouringTabId, resolveWorktreeTabs } from './worktreeTabs';

/** Sessions only have tabs if the home groups them by project. */
export function selectWorktree({ settings, isDataReady, sessionListViewData }: StorageState, sessionId: string) {
    const hasTabs = isDataReady && settings.sessionListGrouping === 'project';
    return hasTabs ? findProjectWorktree(sessionListViewData, sessionId) : null;
}

export interface ProjectWorktreeSummary {
    projectName: string;
    /** Null for the project's main folder. */
    workspaceName: string | null;
    tabCount: number;
}

export function useProjectWorktreeSummary(sessionId: string): ProjectWorktreeSummary | null {
    const chats = usePendingChatRecords();
    return useStorage((state) => {
        const worktree = selectWorktree(state, sessionId);
        if (!worktree) return null;
        const { projectName, workspaceName, tabs: all } = worktree;
        const { tabs, pending } = resolveWorktreeTabs(
            all,
            listChatsBeside(
                chats,
                all.map(({ id }) => id),
            ),
        );
        // Counts as the strip does, so a chat is never counted twice. With sessions A and B and
        // one starting chat it is 2 + 1. When the chat's session N arrives it is left out, still 2
        // + 1, and after the handover it is 3 + 0.
        return { projectName, workspaceName, tabCount: tabs.length + pending.length };
    });
}

/** The session to show when this one leaves its workspace. */
export function useWorktreeTabSuccessor(sessionId: string): string | null {
    // Null if the session has no workspace with tabs or is alone in it.
    return useStorage((state) => neighbouringTabId(selectWorktree(state, sessionId)?.tabs ?? [], sessionId));
}
