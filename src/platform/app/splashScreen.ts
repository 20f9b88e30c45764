/*
 * Holds the native splash screen until `hide`, with a 300 ms fade; a failed hold is only logged.
 */
import { hide, preventAutoHideAsync, setOptions } from 'expo-splash-screen';
import type { SplashScreen } from './splashScreen.types';

export const splashScreen: SplashScreen = {
    keep: () => {
        setOptions({ fade: true, duration: 300 });
        preventAutoHideAsync().catch((error: unknown) => console.warn('The splash screen hides by itself:', error));
    },
    hide,
};
