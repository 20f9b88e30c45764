/*
 * Registers the themes and breakpoints with Unistyles when it is imported, and gives TypeScript
 * their shapes. It must run before style sheets that depend on them are created.
 */
import { StyleSheet } from 'react-native-unistyles';
import { darkTheme, lightTheme } from '@/constants/theme';

const breakpoints = { xs: 0, sm: 300, md: 500, lg: 800, xl: 1200 };

declare module 'react-native-unistyles' {
    export interface UnistylesThemes {
        light: typeof lightTheme;
        dark: typeof darkTheme;
    }
    export interface UnistylesBreakpoints extends Breakpoints {}
}
type Breakpoints = typeof breakpoints;

// Adaptive themes follow the system's colour scheme, which relies on the names `light` and `dark`.
StyleSheet.configure({
    themes: { light: lightTheme, dark: darkTheme },
    breakpoints,
    settings: { adaptiveThemes: true },
});
