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

/** What the screen stack shows between and behind its screens. By this context `useThemedStyles` learns of a change too. */
export function NavigationTheme({ children }: { children: ReactNode }) {
    const { theme } = useUnistyles();
    return <ThemeProvider value={theme.dark ? dark : light}>{children}</ThemeProvider>;
}
