/*
 * Configures Unistyles as a side effect of being imported, which has to happen before a stylesheet
 * is first used. The stored preference is read once and steers the theme, the root background and
 * the system's colour scheme alike.
 */
import { StyleSheet } from 'react-native-unistyles';
import { darkTheme, lightTheme } from '@/constants/theme';
import { loadThemePreference } from '@/sync/storage/persistence';
import { mendStyles } from './browserStyles';
import { overrideColorScheme, paintRootBackground } from './themePreference';

/** In points. */
const breakpoints = { xs: 0, sm: 300, md: 500, lg: 800, xl: 1200 };

/**
 * Gives the theme and breakpoint names their types throughout the program, so the keys here must
 * match those passed to `configure`.
 */
declare module 'react-native-unistyles' {
    export interface UnistylesThemes {
        light: typeof lightTheme;
        dark: typeof darkTheme;
    }
    export interface UnistylesBreakpoints extends Breakpoints {}
}
type Breakpoints = typeof breakpoints;

const preference = loadThemePreference();

StyleSheet.configure({
    themes: { light: lightTheme, dark: darkTheme },
    breakpoints,
    settings: {
        ...(preference === 'adaptive' ? { adaptiveThemes: true } : { initialTheme: preference }),
        nativeBreakpointsMode: 'points',
        // Styles choose by `theme.dark` and append alpha digits to colours: they need values, in the browser too.
        CSSVars: false,
    },
});
mendStyles();
paintRootBackground(preference);
overrideColorScheme(preference);
