import { useEffect } from 'react';
import { StatusBar } from 'react-native';
import { useUnistyles } from 'react-native-unistyles';
import { setNavigationButtons } from '@/platform/screen/navigationButtons';

/** The system's bars above and below the app, readable on the theme's background. */
export function StatusBarProvider() {
    const { dark } = useUnistyles().theme;
    useEffect(() => setNavigationButtons(dark ? 'light' : 'dark'), [dark]);
    return <StatusBar barStyle={dark ? 'light-content' : 'dark-content'} animated />;
}
