import { loadAsync } from 'expo-font';

export const registerFonts: typeof loadAsync = (fonts) => {
    // Each weight is a face of its own: a browser that also thickens "600" would draw it twice as bold.
    document.documentElement.style.fontSynthesis = 'none';
    // Some people let no page load typefaces. They read the app in those of their system.
    return loadAsync(fonts).catch((error: unknown) => console.warn('Not all typefaces were loaded:', error));
};
