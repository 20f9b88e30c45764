declare const __DEV__: boolean | undefined;

/**
 * Whether screens for developers, such as the gallery of the kit, can be opened, as in development builds and browser
 * tests.
 */
export const developerScreens: boolean =
    (typeof __DEV__ !== 'undefined' && __DEV__ === true) ||
    (globalThis as { ombrixDeveloperScreens?: boolean }).ombrixDeveloperScreens === true;
