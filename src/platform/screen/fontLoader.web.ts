import { Asset } from 'expo-asset';
import { loadAsync } from 'expo-font';
import type { RegisterFonts } from './fontLoader.types';

/** A family cannot be told to look like "system-ui", only like a typeface that a system knows by name. */
const PLAIN = ['Segoe UI', 'Roboto', 'Helvetica Neue', 'Arial', 'Liberation Sans', 'DejaVu Sans'];
const FIXED_WIDTH = ['Consolas', 'Menlo', 'Roboto Mono', 'Liberation Mono', 'DejaVu Sans Mono', 'Courier New'];

/** On a line that has died a file neither comes nor fails. Expo waits for the icons as long as this. */
const PATIENCE_MS = 12_000;

/**
 * Each weight is a family of its own, with one face for whatever weight a style names. Expo does not say so to the
 * browser: some browsers would then thicken the face for "600" as well, and draw it twice as bold.
 */
async function loadFace(family: string, source: string): Promise<void> {
    document.fonts.add(await new FontFace(family, source, { weight: '100 900' }).load());
}

function standIn(family: string): Promise<void> {
    const names = /mono/i.test(family) ? FIXED_WIDTH : PLAIN;
    const face = /bold|italic/i.exec(family)?.[0] ?? '';
    // Not every system has each face, as "DejaVu Sans Italic".
    const faces = [...names.map((name) => `${name} ${face}`.trim()), ...names];
    return loadFace(family, faces.map((name) => `local("${name}")`).join());
}

export const registerFonts: RegisterFonts = async (letters, icons) => {
    // Letters that the app's typefaces lack, such as Chinese ones, come from the system, perhaps in one weight only.
    document.documentElement.style.fontSynthesis = 'weight';
    const warn = (error: unknown) => console.warn('A typeface was not loaded:', error);
    const late = new Promise<never>((_, reject) => {
        setTimeout(() => reject(new Error('It takes too long')), PATIENCE_MS);
    });
    const loading = [
        // The icons ask Expo whether they can be drawn.
        loadAsync(icons).catch(warn),
        ...Object.entries(letters).map(([family, file]) =>
            // Some people let no page load typefaces. They read the app in those of their system. A late one still takes
            // the place of its stand-in.
            Promise.race([loadFace(family, `url("${Asset.fromModule(file).uri}")`), late]).catch((error) => {
                warn(error);
                return standIn(family).catch(warn);
            }),
        ),
    ];
    // Where typefaces are switched off, the page has none. Expo would look for them for 12 seconds.
    if (document.fonts.size > 0) await Promise.all(loading);
};
