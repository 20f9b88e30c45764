import { loadAsync } from 'expo-font';
import type { RegisterFonts } from './fontLoader.types';

/** A family cannot be told to look like "system-ui", only like a typeface that a system knows by name. */
const PLAIN = ['Segoe UI', 'Roboto', 'Helvetica Neue', 'Arial', 'Liberation Sans', 'DejaVu Sans'];
const FIXED_WIDTH = ['Consolas', 'Menlo', 'Roboto Mono', 'Liberation Mono', 'DejaVu Sans Mono', 'Courier New'];

function standIn(family: string): void {
    const names = /mono/i.test(family) ? FIXED_WIDTH : PLAIN;
    document.fonts.add(new FontFace(family, names.map((name) => `local("${name}")`).join()));
}

export const registerFonts: RegisterFonts = async (fonts) => {
    // Each weight is a face of its own: a browser that also thickens "600" would draw it twice as bold.
    document.documentElement.style.fontSynthesis = 'none';
    const load = ([family, file]: [string, string | number]) =>
        // Some people let no page load typefaces. They read the app in those of their system.
        loadAsync(family, file).catch((error: unknown) => {
            console.warn(`The typeface ${family} was not loaded:`, error);
            standIn(family);
        });
    const loading = Promise.all(Object.entries(fonts).map(load));
    // Where typefaces are switched off, the page has none. Expo would look for them for 12 seconds.
    if (document.fonts.size > 0) await loading;
};
