import { UnistylesRuntime } from 'react-native-unistyles';
import { darkTheme, lightTheme } from '@/constants/theme';
import { systemAppearance } from '@/platform/screen/systemAppearance';
import type { LocalSettings } from '@/sync/storage/settings/localSettings';

export type ThemePreference = LocalSettings['themePreference'];

const NEXT = { adaptive: 'light', light: 'dark', dark: 'adaptive' } as const;

export const nextThemePreference = (preference: ThemePreference): ThemePreference => NEXT[preference];

/** Paints the background behind all screens, once: a later switch of the system's theme does not change it. */
export function paintRootBackground(preference: ThemePreference): void {
    const scheme = preference === 'adaptive' ? systemAppearance.colorScheme() : preference;
    systemAppearance.setRootBackground((scheme === 'dark' ? darkTheme : lightTheme).colors.groupped.background);
}

export function overrideColorScheme(preference: ThemePreference): void {
    systemAppearance.overrideColorScheme(preference === 'adaptive' ? 'unspecified' : preference);
}

let latest: ThemePreference | undefined;

/** The override goes first, so that "adaptive" reads the system's own scheme and not the one that was in force. */
export function applyThemePreference(preference: ThemePreference): void {
    latest = preference;
    overrideColorScheme(preference);
    if (preference === 'adaptive') {
        UnistylesRuntime.setAdaptiveThemes(true);
        // The phone lifts the override only a moment after this call, and reports its own scheme only then.
        setTimeout(() => latest === 'adaptive' && paintRootBackground('adaptive'), 500);
    } else {
        UnistylesRuntime.setAdaptiveThemes(false);
        UnistylesRuntime.setTheme(preference);
    }
    paintRootBackground(preference);
}
