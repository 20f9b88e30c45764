/*
 * Checks that a stored record is read whole or not at all, and that a delta leaves the other
 * fields alone.
 */
import { expect, it } from 'vitest';
import { applyLocalSettings, localSettingsDefaults, localSettingsParse } from './localSettings';

// In the first row "sepia" is no known theme, which also costs the valid zenMode and the
// undeclared key.
it.each([
    ['one bad field', { themePreference: 'sepia', zenMode: true, futureKey: 1 }, {}],
    ['an undeclared key', { futureKey: 1 }, { futureKey: 1 }],
    ['valid fields', { zenMode: true, sidebarPanelActive: null }, { zenMode: true }],
    ['nothing', null, {}],
    ['a list', [], {}],
])('reads a record with %s', (_, input, changed) => {
    expect(localSettingsParse(input)).toEqual({ ...localSettingsDefaults, ...changed });
});

it('changes only what the delta names', () => {
    const changed = applyLocalSettings(localSettingsDefaults, { sidebarPanelActive: 'sideChat' });
    expect(changed).toEqual({ ...localSettingsDefaults, sidebarPanelActive: 'sideChat' });
});
