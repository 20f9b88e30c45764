/*
 * Tests the pure rules behind the tab strip: which tabs are shown, which one is next and how far
 * to scroll.
 */
import { expect, it } from 'vitest';
import { neighbouringTabId, resolveWorktreeTabs, revealingOffset } from './worktreeTabs';

const tabs = (ids: string) => [...ids].map((id) => ({ id }));
const chat = (known: string, sessionId: string | null = null) => ({ knownSessionIds: [...known], sessionId });

// In the last case the order counts: the first chat knows only A and takes N out, then the second,
// which knows A and N, takes out M.
it.each([
    ['before its session is there', 'AB', [chat('AB')], 'AB', 1],
    ['whose session has come', 'ABN', [chat('AB')], 'AB', 1],
    ['that is handed over', 'ABN', [chat('AB', 'N')], 'ABN', 0],
    ['beside a second, with one new session', 'ABN', [chat('AB'), chat('AB')], 'AB', 2],
    ['beside a second that knew the session of the first', 'ANM', [chat('A'), chat('AN')], 'A', 2],
])('shows a chat %s once', (_, there, chats, shown, starting) => {
    const resolved = resolveWorktreeTabs(tabs(there), chats);
    expect([resolved.tabs, resolved.pending.length]).toEqual([tabs(shown), starting]);
});

it.each([
    ['ABC', 'C', 'B'],
    ['ABC', 'A', 'B'],
    ['A', 'A', null],
    ['AB', 'X', null],
])('among %s the neighbour of %s is %s', (there, id, neighbour) => {
    expect(neighbouringTabId(tabs(there), id)).toBe(neighbour);
});

// The tab is 100 wide, the offset 100 and the view 300. At 350 it needs 350 + 100 + 8 - 300 = 158.
// At 108 the margin of 8 ends exactly at the offset, which still counts as in view.
it.each([
    [108, null],
    [104, 96],
    [350, 158],
])('a tab at %i is revealed at %s', (x, offset) => {
    expect(revealingOffset({ x, width: 100 }, 100, 300)).toBe(offset);
});
