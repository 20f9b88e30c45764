/*
 * Checks which neighbour takes over when a panel or a side chat is closed, including when the last
 * one goes.
 */
import { expect, it } from 'vitest';
import { neighbouringTabId } from '@/components/session/tabs/worktreeTabs';
import { type PanelSettings, withPanelClosed } from './panels';

const open: PanelSettings = { sidebarPanelsOpen: ['changes', 'allFiles', 'sideChat'], sidebarPanelActive: 'changes' };

it('closing a panel moves on only from the active one', () => {
    expect(withPanelClosed(open, 'allFiles').sidebarPanelActive).toBe('changes');
    // ['allFiles', 'sideChat'] remain, and the last of them becomes active.
    expect(withPanelClosed(open, 'changes').sidebarPanelActive).toBe('sideChat');
    // Closes the panels one after another, each step starting from the settings the previous one
    // returned.
    expect(open.sidebarPanelsOpen.reduce(withPanelClosed, open)).toEqual({
        sidebarPanelsOpen: [],
        sidebarPanelActive: null,
    });
});

it('a closed side chat gives way to the one before it, else the one after it', () => {
    const chats = [{ id: 'a' }, { id: 'b' }, { id: 'c' }];
    // 'a' has nothing before it, so 'b' after it takes over.
    expect(chats.map(({ id }) => neighbouringTabId(chats, id))).toEqual(['b', 'a', 'b']);
    expect(neighbouringTabId([{ id: 'a' }], 'a')).toBeNull();
});
