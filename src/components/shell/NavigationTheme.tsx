import { DarkTheme, DefaultTheme, ThemeProvider } from 'expo-router';
import type { ReactNode } from 'react';
import { useUnistyles } from 'react-native-unistyles';
import { darkTheme, lightTheme } from '@/constants/theme';

const withBackground = (theme: typeof DefaultTheme, background: string) => ({
    ...theme,
    colors: { ...theme.colors, background },
});

const light = withBackground(DefaultTheme, lightTheme.colors.groupped.background);
const dark = withBackground(DarkTheme, darkTheme.colors.groupped.background);

/**
 * Gives the screen stack the colours that show between and behind its screens. `useThemedStyles` also learns of a new
 * theme through this context.
 */
export function NavigationTheme({ children }: { children: ReactNode }) {
    const { theme } = useUnistyles();
    return <ThemeProvider value={theme.dark ? dark : light}>{children}</ThemeProvider>;
}
