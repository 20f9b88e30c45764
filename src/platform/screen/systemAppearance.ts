/*
 * Reads and overrides the colour scheme through React Native, and colours the root through both
 * Unistyles and Expo.
 */
import { setBackgroundColorAsync } from 'expo-system-ui';
import { Appearance } from 'react-native';
import { UnistylesRuntime } from 'react-native-unistyles';
import type { SystemAppearance } from './systemAppearance.types';

export const systemAppearance: SystemAppearance = {
    // Whatever is not 'dark', a missing answer included, counts as light.
    colorScheme: () => (Appearance.getColorScheme() === 'dark' ? 'dark' : 'light'),
    overrideColorScheme: (scheme) => Appearance.setColorScheme(scheme),
    setRootBackground: (color) => {
        UnistylesRuntime.setRootViewBackgroundColor(color);
        // The caller gets no promise, so a failure must be caught here.
        setBackgroundColorAsync(color).catch((error: unknown) => console.warn('No system background:', error));
    },
};
