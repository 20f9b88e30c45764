/*
 * Checks how texts enter and leave a draft, and how a draft follows what another tab has stored.
 * Importing `sessionDraft` subscribes it to the app's state, which `setAppState` drives. The last
 * test loads fresh modules, because the stored drafts are first read on import.
 */
import { expect, it, vi } from 'vitest';
import { loadSessionDrafts, saveSessionDrafts } from '../storage/persistence';
import { storage } from '../storage/storage';
import { sampleSession } from '../storage/testing/sampleRecords';
import { appendToDraft, takeOutOfDraft } from './sessionDraft';

function hold(draft: string): void {
    storage.getState().applySessions([sampleSession()]);
    storage.getState().updateSessionDraft('s1', draft);
}

// For "between others" the text is found at 8: `slice(0, 6)` leaves "Before" and `slice(16)`
// leaves "After". A single line break before the text makes no paragraph, so the last row stays.
it.each([
    ['alone', 'Fix it', ''],
    ['behind another', 'Before\n\nFix it', 'Before'],
    ['between others', 'Before\n\nFix it\n\nAfter', 'Before\n\nAfter'],
    ['changed since', 'Fix it now', 'Fix it now'],
    ['a part of another line', 'Never\nFix it', 'Never\nFix it'],
])('a message that was sent after all leaves its draft: %s', (_, draft, left) => {
    hold(draft);
    takeOutOfDraft('s1', 'Fix it');
    expect(storage.getState().sessions.s1?.draft ?? '').toBe(left);
});

it('a message that is taken back twice stands in its draft once, and can leave it again', () => {
    hold('Before');
    // The text has a blank line inside and is still looked up as a whole.
    for (const text of ['One\n\nTwo', 'One\n\nTwo']) appendToDraft('s1', text);
    expect(storage.getState().sessions.s1?.draft).toBe('Before\n\nOne\n\nTwo');
    takeOutOfDraft('s1', 'One\n\nTwo');
    expect(storage.getState().sessions.s1?.draft).toBe('Before');
});

const { ombrixTest } = globalThis as unknown as { ombrixTest: { setAppState(state: string): void } };
it.each([
    ['typed on', { s1: 'Fix it now' }, 'Fix it now'],
    ['sent', {}, ''],
])('a draft that another tab has %s meanwhile is the same here on the return', (_, stored, draft) => {
    hold('Fix it');
    // Going to the background records the drafts that the return is compared with, so the other
    // tab's change must come after it.
    ombrixTest.setAppState('background');
    saveSessionDrafts(stored);
    ombrixTest.setAppState('active');
    expect(storage.getState().sessions.s1?.draft ?? '').toBe(draft);
    expect(loadSessionDrafts()).toEqual(stored);
});

it('a draft that was sent while this tab was still behind the other one is gone from it, too', async () => {
    vi.resetModules();
    // Must stand before the imports, so that the modules load in a hidden tab.
    vi.stubGlobal('document', { visibilityState: 'hidden', documentElement: {}, addEventListener: () => {} });
    const stored = await import('../storage/persistence');
    stored.saveSessionDrafts({ s1: 'Fix it' });
    const { storage: behind } = await import('../storage/storage');
    await import('./sessionDraft');
    vi.unstubAllGlobals();
    behind.getState().applySessions([sampleSession()]);
    expect(behind.getState().sessions.s1?.draft).toBe('Fix it');
    // Only the drafts read on import still hold `s1` now. Without them the return would see no
    // difference and keep the sent text.
    stored.saveSessionDrafts({});
    ombrixTest.setAppState('active');
    expect(behind.getState().sessions.s1?.draft ?? '').toBe('');
});
