import { keepIfEqual } from '@/utils/values/keepIfEqual';
import {
    loadLocalSettings,
    loadProfile,
    loadSettings,
    saveLocalSettings,
    saveProfile,
    saveSettings,
} from '../persistence';
import type { Profile } from '../profile';
import { applyLocalSettings, type LocalSettings } from '../settings/localSettings';
import { applySettings, type Settings } from '../settings/settings';
import type { StateAccess } from '../storageState';

export interface SettingsSlice {
    settings: Settings;
    /** The relay's version of the settings; null until they first came from there. */
    settingsVersion: number | null;
    localSettings: LocalSettings;
    profile: Profile;

    /**
     * Takes settings from the relay if they are newer than the held ones, or if the relay was restored from a backup
     * and has a lower version now.
     */
    applySettings: (settings: Settings, version: number, isRestored?: boolean) => void;
    applySettingsLocal: (changes: Partial<Settings>) => void;
    /**
     * Forgets the version of the held settings, which may come from another phone, so that whatever the relay has
     * counts as newer.
     */
    forgetSettingsVersion: () => void;
    applyLocalSettings: (changes: Partial<LocalSettings>) => void;
    applyProfile: (profile: Profile) => void;
}

export function createSettingsSlice({ get, change }: StateAccess): SettingsSlice {
    const { settings, version } = loadSettings();
    return {
        settings,
        settingsVersion: version ?? null,
        localSettings: loadLocalSettings(),
        profile: loadProfile(),

        applySettings: (settings, version, isRestored) => {
            const held = get().settingsVersion;
            if (held !== null && held >= version && !isRestored) return;
            saveSettings(settings, version);
            change({ settings: keepIfEqual(get().settings, settings), settingsVersion: version });
        },
        applySettingsLocal: (changes) => {
            const settings = applySettings(get().settings, changes);
            saveSettings(settings, get().settingsVersion ?? 0);
            change({ settings: keepIfEqual(get().settings, settings) });
        },
        forgetSettingsVersion: () => {
            saveSettings(get().settings, null);
            change({ settingsVersion: null });
        },
        applyLocalSettings: (changes) => {
            const localSettings = applyLocalSettings(get().localSettings, changes);
            saveLocalSettings(localSettings);
            change({ localSettings: keepIfEqual(get().localSettings, localSettings) });
        },
        applyProfile: (profile) => {
            saveProfile(profile);
            change({ profile: keepIfEqual(get().profile, profile) });
        },
    };
}
