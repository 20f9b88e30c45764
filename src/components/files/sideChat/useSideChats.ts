/*
 * Keeps the state behind the side chat panel: which chat is active, which were closed here, and
 * whether one is being created. The list comes from the store, less the closed ids, so a chat is
 * gone from view before its session has ended. Creating a chat selects it and opens the panel;
 * closing with no next chat closes the panel.
 */
import { useState } from 'react';
import { neighbouringTabId } from '@/components/session/tabs/worktreeTabs';
import { useJorviAction } from '@/hooks/useJorviAction';
import { spawnSideChat } from '@/sync/ops/conversations';
import { sessionKill } from '@/sync/ops/sessionCalls';
import { getSessionForkSource } from '@/sync/ops/sessionForkSource';
import { sessionArchive } from '@/sync/ops/sessionRemoval';
import type { Session } from '@/sync/records';
import { useSideChatSessions } from '@/sync/storage/hooks/sessionHooks';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { JorviError } from '@/utils/errors/jorviError';

export interface SideChatControls {
    parentId: string;
    /** The oldest comes first. Chats that were closed here are left out. */
    sideChats: readonly Session[];
    activeSideChatId: string | null;
    onSelectSideChat: (id: string) => void;
    onCloseSideChat: (id: string) => void;
    onCreateSideChat: () => void;
    canCreateSideChat: boolean;
    creatingSideChat: boolean;
}

/**
 * Archiving is the fallback for when the kill reports no success or gives no result. The refresh
 * comes last, to fetch the changed sessions, and its failure is ignored.
 */
async function endSideChat(id: string): Promise<void> {
    if (!(await sessionKill(id))?.success) await sessionArchive(id);
    await sync.refreshSessions().catch(() => {});
}

/** A closed chat disappears at once, and is ended in the background. */
export function useSideChats(parent: Session, panel: { open(): void; close(): void }) {
    const stored = useSideChatSessions(parent.id);
    const [closedIds, setClosedIds] = useState<readonly string[]>([]);
    const [activeSideChatId, setActiveId] = useState<string | null>(null);
    const stillStored = closedIds.filter((closed) => stored.some(({ id }) => id === closed));
    // Forgets closed ids that the store has dropped. With a and b closed and just b still stored,
    // 1 < 2 sets the list to b; the next render finds 1 and 1, so setting state while rendering
    // does not loop.
    if (stillStored.length < closedIds.length) setClosedIds(stillStored);
    const sideChats = stored.filter(({ id }) => !closedIds.includes(id));

    const source = getSessionForkSource(parent);
    const [creatingSideChat, onCreateSideChat] = useJorviAction(async () => {
        if (!source) throw new JorviError(t('sideChat.unavailable'), false);
        const result = await spawnSideChat(source);
        if (result.type === 'error') throw new JorviError(result.errorMessage, true);
        // A result that is neither an error nor a success ends quietly: no chat is selected and
        // the panel is not opened.
        if (result.type !== 'success') return;
        // If the store does not list the new session yet, activeSideChat falls back to the last
        // chat until it does.
        setActiveId(result.sessionId);
        panel.open();
    });
    const close = (ids: string[], nextActiveId: string | null) => {
        setActiveId(nextActiveId);
        setClosedIds((before) => before.concat(ids));
        for (const id of ids) void endSideChat(id);
        if (nextActiveId === null) panel.close();
    };
    const controls: SideChatControls = {
        parentId: parent.id,
        sideChats,
        activeSideChatId,
        onSelectSideChat: setActiveId,
        // The neighbour is picked from the list that still contains the closing chat, since its
        // place there is needed.
        onCloseSideChat: (id) => close([id], neighbouringTabId(sideChats, id)),
        onCreateSideChat,
        canCreateSideChat: source !== null,
        creatingSideChat,
    };
    const allIds = sideChats.map(({ id }) => id);
    return { controls, closeAll: () => close(allIds, null) };
}
