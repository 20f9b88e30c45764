/*
 * Gives views the account's settings, its profile and the state of its connection. Reads go
 * through `useStorage`, so a view renders again only when the selected value differs. Writes part
 * ways: synced settings are handed to the engine, device settings go straight into the store. Both
 * setters wrap the new value in a change of one field.
 */
import { useCallback } from 'react';
import { engineAccess } from '../../engineAccess';
import type { Profile } from '../profile';
import type { LocalSettings } from '../settings/localSettings';
import type { Settings } from '../settings/settings';
import { storage } from '../storage';
import { useStorage } from './useStorage';

export function useSetting<Key extends keyof Settings>(key: Key): Settings[Key] {
    return useStorage((state) => state.settings[key]);
}

/** The setter stays the same function for the same key. */
export function useSettingMutable<Key extends keyof Settings>(
    key: Key,
): [Settings[Key], (value: Settings[Key]) => void] {
    // The engine is looked up at each call and not while rendering, so the key is the only
    // dependency.
    const set = useCallback((value: Settings[Key]) => engineAccess().applySettings({ [key]: value }), [key]);
    return [useSetting(key), set];
}

export function useLocalSetting<Key extends keyof LocalSettings>(key: Key): LocalSettings[Key] {
    return useStorage((state) => state.localSettings[key]);
}

export function useLocalSettingMutable<Key extends keyof LocalSettings>(
    key: Key,
): [LocalSettings[Key], (value: LocalSettings[Key]) => void] {
    const set = useCallback(
        (value: LocalSettings[Key]) => storage.getState().applyLocalSettings({ [key]: value }),
        [key],
    );
    return [useLocalSetting(key), set];
}

export function useProfile(): Profile {
    return useStorage((state) => state.profile);
}

/**
 * The selector builds a new object each time; the field-by-field comparison in `useStorage` keeps
 * the earlier one.
 */
export function useSocketStatus() {
    return useStorage((state) => ({
        status: state.socketStatus,
        lastConnectedAt: state.socketLastConnectedAt,
        lastDisconnectedAt: state.socketLastDisconnectedAt,
    }));
}

/** Whether the app has been without its relay for a while; `t('status.lineDown')` says so. */
export function useIsLineDown(): boolean {
    return useStorage((state) => state.isLineDown);
}
