import type { PendingChat } from '@/sync/newSession/pendingChats';

/** A pill of 40 points, with 10 above and 6 below. */
export const WORKTREE_TAB_STRIP_HEIGHT = 56;

/**
 * A chat that is starting has its own tab. Its session may already be in the workspace before the chat knows that
 * session, and is left out until then.
 */
export function resolveWorktreeTabs<
    Tab extends { id: string },
    Chat extends Pick<PendingChat, 'sessionId' | 'knownSessionIds'>,
>(tabs: readonly Tab[], pending: readonly Chat[]): { tabs: Tab[]; pending: Chat[] } {
    const shown = [...tabs];
    const starting = pending.filter(({ sessionId }) => sessionId === null);
    for (const { knownSessionIds } of starting) {
        const own = shown.findIndex(({ id }) => !knownSessionIds.includes(id));
        if (own >= 0) shown.splice(own, 1);
    }
    return { tabs: shown, pending: starting };
}

/** The tab before this one, or else the one after it. */
export function neighbouringTabId(tabs: readonly { id: string }[], id: string): string | null {
    const at = tabs.findIndex((tab) => tab.id === id);
    return at < 0 ? null : ((tabs[at - 1] ?? tabs[at + 1])?.id ?? null);
}

const MARGIN = 8;

/** The offset to which the strip has to scroll to show a tab. Null if the tab is in view. */
export function revealingOffset(
    tab: { x: number; width: number },
    offset: number,
    visibleWidth: number,
): number | null {
    if (tab.x - MARGIN < offset) return Math.max(0, tab.x - MARGIN);
    const end = tab.x + tab.width + MARGIN - visibleWidth;
    return end > offset ? end : null;
}
