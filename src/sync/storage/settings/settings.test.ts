/*
 * Covers the way of the settings from an unknown stored value through settingsParse and
 * applySettings to the payload that is sent. Parsing repairs single fields, merging lets the delta
 * win, and the payload drops empty agent overrides.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { applySettings, type Settings, settingsDefaults, settingsParse, settingsToSyncPayload } from './settings';

afterEach(() => void vi.restoreAllMocks());

describe('settingsParse', () => {
    // Each inner array is an argument list, so [[1]] passes the list [1].
    it.each([[null], [7], ['text'], [[1]], [{}]])('gives the defaults for %j', (input) => {
        const settings = settingsParse(input);
        expect(settings).toEqual(settingsDefaults);
        // The shared defaults are frozen, but a caller gets an object of its own.
        expect(Object.isFrozen(settings)).toBe(false);
        // Object.freeze is shallow: a shared array could still be changed through one result and
        // alter the defaults for all.
        expect(settings.recentMachinePaths).not.toBe(settingsDefaults.recentMachinePaths);
    });

    // An unknown grouping becomes "flat", while a missing one keeps the default "machine". "zh" is
    // renamed only when every field present is valid, so the bad diffStyle leaves it as it is.
    it.each<[string, object, Partial<Settings>]>([
        [
            'grouping unknown',
            { sessionListGrouping: 'tree', diffStyle: 'split' },
            { sessionListGrouping: 'flat', diffStyle: 'split' },
        ],
        ['grouping missing', { diffStyle: 'split' }, { diffStyle: 'split' }],
        ['one bad field', { diffStyle: 'wide', hideInactiveSessions: false }, { hideInactiveSessions: false }],
        ['nested defaults', { dismissedCLIWarnings: {} }, { dismissedCLIWarnings: { perMachine: {}, global: {} } }],
        [
            'old language code beside a bad field',
            { preferredLanguage: 'zh', diffStyle: 1 },
            { preferredLanguage: 'zh' },
        ],
    ])('repairs field by field: %s', (_, input, changed) => {
        expect(settingsParse(input)).toEqual({ ...settingsDefaults, ...changed });
    });

    it('renames the old code for Chinese once, and says so', () => {
        const line = vi.spyOn(console, 'log').mockImplementation(() => {});
        expect(settingsParse({ preferredLanguage: 'zh' }).preferredLanguage).toBe('zh-Hans');
        expect(line.mock.calls).toEqual([['[Settings Migration] Converting language code from "zh" to "zh-Hans"']]);
    });

    it('carries keys of newer clients through parse, merge and payload', () => {
        // Neither futureSwitch nor agy is declared. The first survives because the parsed fields
        // are spread over the raw record, the second because the nested schemas are loose.
        const newer = { futureSwitch: 3, dismissedCLIWarnings: { global: { agy: true } } };
        const payload = settingsToSyncPayload(applySettings(settingsParse(newer), { diffStyle: 'split' }));
        expect(payload).toMatchObject({
            futureSwitch: 3,
            diffStyle: 'split',
            dismissedCLIWarnings: { global: { agy: true } },
        });
    });
});

it('sends only the agents that have an override', () => {
    const codex = { modelMode: 'gpt-5.6-sol' };
    const withBoth = { ...settingsDefaults, agentDefaultOverrides: { claude: {}, codex } };
    expect(settingsToSyncPayload(withBoth).agentDefaultOverrides).toEqual({ codex });
    // With no override left, the key itself must be absent, not an empty object.
    expect(settingsToSyncPayload({ ...settingsDefaults, agentDefaultOverrides: { claude: {} } })).not.toHaveProperty(
        'agentDefaultOverrides',
    );
});

it('lets a change to null win', () => {
    const chosen = applySettings(settingsDefaults, { preferredLanguage: 'de' });
    expect(applySettings(chosen, { preferredLanguage: null }).preferredLanguage).toBeNull();
    // Even an empty delta gives a new object, so identity does not tell whether anything changed.
    const same = applySettings(chosen, {});
    expect(same).toEqual(chosen);
    expect(same).not.toBe(chosen);
});
