import type { SplashScreen } from './splashScreen.types';

/** The page is blank until the app draws. */
export const splashScreen: SplashScreen = { keep: () => {}, hide: () => {} };
