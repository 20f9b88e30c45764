import { StatusBar } from 'react-native';
import { useUnistyles } from 'react-native-unistyles';

/** The system's status bar, readable on the theme's background. */
export function StatusBarProvider() {
    const { theme } = useUnistyles();
    return <StatusBar barStyle={theme.dark ? 'light-content' : 'dark-content'} animated />;
}
