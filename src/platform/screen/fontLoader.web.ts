import { loadAsync } from 'expo-font';

export const registerFonts: typeof loadAsync = (fonts) => {
    // Each weight is a face of its own: a browser that also thickens "600" would draw it twice as bold.
    document.documentElement.style.fontSynthesis = 'none';
    return loadAsync(fonts);
};
