/*
 * Checks what the account's stored records become when they are read back: intact, damaged, of the
 * wrong type or in an earlier form. Many tests write raw JSON past the save functions to get
 * records that these would not produce. The inference key gets a group of its own, because it
 * lives in the key store while the other settings lie in the account store.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';
import * as persistence from './persistence';
import { settingsDefaults } from './settings/settings';

/**
 * Joins the values of the account store only, so a secret found in this text was written outside
 * the key store.
 */
const storedText = () =>
    accountStore
        .getAllKeys()
        .map((key) => accountStore.getString(key))
        .join('\n');

let errors: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
    // Empties the inference key as well. It reads the held key to decide whether to write, so a
    // mocked `getItem` must be restored before this runs; `afterEach` sees to that.
    persistence.clearPersistence();
    errors = vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => void vi.restoreAllMocks());

describe('unreadable values', () => {
    // Each row holds the storage key, the name used in the log, the loader and its fallback.
    it.each<[string, string, () => unknown, unknown]>([
        ['settings', 'settings', persistence.loadSettings, { settings: settingsDefaults, version: null }],
        ['pending-settings', 'pending settings', persistence.loadPendingSettings, {}],
        ['local-settings', 'local settings for theme preference', persistence.loadThemePreference, 'adaptive'],
        ['session-drafts', 'session drafts', persistence.loadSessionDrafts, {}],
        ['held-speech', 'held speech', persistence.loadHeldSpeech, []],
        ['answer-drafts', 'answer drafts', persistence.loadAnswerDrafts, {}],
        [
            'session-kez-composer-draft:s1',
            'Ombrix Agent composer draft',
            () => persistence.loadKezComposerDraft('s1'),
            null,
        ],
        ['new-session-draft-v1', 'new session draft', persistence.loadNewSessionDraft, null],
    ])('under %s give the default and one line', (key, name, load, fallback) => {
        // A missing record is normal and gives the default silently. Only the broken one may log,
        // and the log shows the error's name without its message.
        expect(load()).toEqual(fallback);
        expect(errors).not.toHaveBeenCalled();
        accountStore.set(key, '{"broken');
        expect(load()).toEqual(fallback);
        expect(errors.mock.calls).toEqual([[`Failed to parse ${name}`, 'SyntaxError']]);
    });

    it('of other types never reach the store', () => {
        // This is valid JSON, so nothing throws; the loader itself must turn a value that is no
        // object into an empty map.
        accountStore.set('session-drafts', 'null');
        expect(persistence.loadSessionDrafts()).toEqual({});
        // `zenMode` has the wrong type, and that costs the valid `themePreference` too: the result
        // is the default, not `dark`.
        accountStore.set('local-settings', JSON.stringify({ themePreference: 'dark', zenMode: 'yes' }));
        expect(persistence.loadThemePreference()).toBe('adaptive');
    });
});

describe('the inference key', () => {
    const withKey = { ...settingsDefaults, inferenceOpenAIKey: 'sk-clear' };

    it('never rests in clear text', () => {
        persistence.saveSettings(withKey, 4);
        persistence.savePendingSettings({ inferenceOpenAIKey: 'sk-clear', diffStyle: 'split' });
        expect(storedText()).not.toContain('sk-clear');
        expect(persistence.loadSettings()).toEqual({ settings: withKey, version: 4 });
        expect(persistence.loadPendingSettings()).toEqual({ inferenceOpenAIKey: 'sk-clear', diffStyle: 'split' });

        // A pending removal is null, which differs from a field that is absent. The mark is stored
        // again, and the emptied entry reads back as null. `diffStyle` is gone because each save
        // replaces the whole record.
        persistence.savePendingSettings({ inferenceOpenAIKey: null });
        expect(persistence.loadPendingSettings()).toEqual({ inferenceOpenAIKey: null });
    });

    it('moves out of records that still hold it', () => {
        accountStore.set('settings', JSON.stringify({ settings: withKey, version: 4 }));
        accountStore.set('pending-settings', JSON.stringify({ inferenceOpenAIKey: 'sk-clear' }));
        // The first pass finds the key in the records and moves it; the second reads it from the
        // key store and must return the same.
        for (let start = 0; start < 2; start++) {
            expect(persistence.loadSettings()).toEqual({ settings: withKey, version: 4 });
            expect(persistence.loadPendingSettings()).toEqual({ inferenceOpenAIKey: 'sk-clear' });
            expect(storedText()).not.toContain('sk-clear');
        }
    });

    it('is not taken for removed while the key store does not answer', () => {
        persistence.saveSettings(withKey, 4);
        persistence.savePendingSettings({ inferenceOpenAIKey: 'sk-clear' });
        vi.spyOn(secureStore, 'getItem').mockImplementation(() => {
            throw new Error('locked');
        });
        // The null version lets the relay's copy replace the incomplete record.
        expect(persistence.loadSettings().version).toBeNull();
        // The mark is stored, but without an answer the field is left out. Null here would pass
        // for a removal by the user.
        expect(persistence.loadPendingSettings()).toEqual({});
    });

    it('goes with the account', () => {
        persistence.saveSettings(withKey, 4);
        persistence.clearPersistence();
        expect(persistence.loadSettings()).toEqual({ settings: settingsDefaults, version: null });
        // Without a record the load returns its fallback before it asks the key store, so one is
        // saved to make the next load read the key.
        persistence.saveSettings(settingsDefaults, 1);
        expect(persistence.loadSettings().settings.inferenceOpenAIKey).toBeNull();
    });
});

it('keeps a settings record without a version as one that never met the relay', () => {
    accountStore.set('settings', JSON.stringify({ settings: { diffStyle: 'split' } }));
    // The version is undefined here, which `toEqual` treats as absent. The fallback for a missing
    // record has null instead.
    expect(persistence.loadSettings()).toEqual({ settings: { ...settingsDefaults, diffStyle: 'split' } });
});

// In turn: an unknown key is dropped, a known object gets its missing parts, one value of a wrong
// type discards even the valid `diffStyle`, and a number is no record at all.
it.each([
    [{ diffStyle: 'split', unknownKey: 1 }, { diffStyle: 'split' }],
    [{ dismissedCLIWarnings: {} }, { dismissedCLIWarnings: { perMachine: {}, global: {} } }],
    [{ diffStyle: 'split', zen: 1, experiments: 'yes' }, {}],
    [7, {}],
])('reads the pending settings %j', (stored, delta) => {
    accountStore.set('pending-settings', JSON.stringify(stored));
    expect(persistence.loadPendingSettings()).toEqual(delta);
});

it('reads the new-session draft field by field', () => {
    // The first draft has no `updatedAt`, so it takes the current time, fixed at 5.
    vi.spyOn(Date, 'now').mockReturnValue(5);
    // Each bad field falls back alone, so `selectedPath` survives its neighbours. The unknown
    // agent becomes `claude`, and `Worktree` becomes `simple` because the match is exact.
    const odd = {
        input: 3,
        selectedPath: '/a',
        agentType: 'opencode',
        sessionType: 'Worktree',
        modelMode: 1,
        extra: 1,
    };
    const nulls = { selectedMachineId: null, selectedProjectId: null, permissionMode: null, modelMode: null };
    accountStore.set('new-session-draft-v1', JSON.stringify(odd));
    expect(persistence.loadNewSessionDraft()).toEqual({
        ...nulls,
        input: '',
        selectedPath: '/a',
        agentType: 'claude',
        effortLevel: null,
        sessionType: 'simple',
        worktreeKey: null,
        updatedAt: 5,
    });
    accountStore.set(
        'new-session-draft-v1',
        JSON.stringify({ agentType: 'kez', sessionType: 'worktree', updatedAt: 1 }),
    );
    expect(persistence.loadNewSessionDraft()).toMatchObject({
        agentType: 'kez',
        sessionType: 'worktree',
        updatedAt: 1,
    });
});

it('accepts a composer draft only whole', () => {
    const draft = { text: 'a', permissionMode: null, modelMode: null, effortLevel: null, serviceTier: null };
    persistence.saveKezComposerDraft('s1', { ...draft, draftUpdatedAt: 3 });
    expect(persistence.loadKezComposerDraft('s1')).toEqual({ ...draft, draftUpdatedAt: 3 });
    // A fraction, a negative number and a missing time each reject the whole draft;
    // `JSON.stringify` leaves out the undefined one.
    for (const draftUpdatedAt of [1.5, -1, undefined]) {
        accountStore.set('session-kez-composer-draft:s1', JSON.stringify({ ...draft, draftUpdatedAt }));
        expect(persistence.loadKezComposerDraft('s1')).toBeNull();
    }
    // Null deletes the entry instead of storing a null, so no key is left.
    persistence.saveKezComposerDraft('s1', null);
    expect(accountStore.getAllKeys()).toEqual([]);
});

it('hands a text over once', () => {
    const id = persistence.storeTempText('# Title');
    expect(accountStore.getAllKeys()).toEqual([`temp_text_${id}`]);
    // The entries are evaluated from left to right: the first call returns the text and deletes
    // it, so the second finds nothing.
    expect([persistence.retrieveTempText(id), persistence.retrieveTempText(id)]).toEqual(['# Title', null]);
});
