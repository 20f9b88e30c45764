/*
 * Checks how shortcuts are written for each modifier and which modifier a host gets.
 */
import { expect, it } from 'vitest';
import {
    formatShortcut,
    formatShortcutChord,
    getPreferredShortcutModifier,
    SESSION_ACTION_SHORTCUTS,
    SIDEBAR_PICKER_SHORTCUTS,
} from './shortcuts';

it('names keys as the keyboard of the platform does', () => {
    // With Ctrl the modifier comes first and "+" joins the names; with ⌘ it stands right before
    // the key, and nothing joins the signs.
    expect([
        formatShortcut('control', ','),
        formatShortcut('control', 'N', true),
        formatShortcut('meta', 'N', true),
        formatShortcutChord('control', SIDEBAR_PICKER_SHORTCUTS.changes),
        formatShortcutChord('control', SESSION_ACTION_SHORTCUTS.archive),
        formatShortcutChord('meta', SESSION_ACTION_SHORTCUTS.duplicate),
    ]).toEqual(['Ctrl+,', 'Ctrl+Alt+N', '⌥⌘N', 'Ctrl+Alt+C', 'Ctrl+Shift+A', '⌥⇧⌘D']);
});

it('holds the key that the computer is used to', () => {
    const hosts = [undefined, { platform: 'Linux armv8l' }, { userAgentData: { platform: '' }, platform: 'MacIntel' }];
    // No host at all gives Ctrl. An empty `userAgentData.platform` must not hide the older
    // `platform` field, here "MacIntel".
    expect(hosts.map((host) => getPreferredShortcutModifier(host))).toEqual(['control', 'control', 'meta']);
});
