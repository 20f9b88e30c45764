/*
 * Keeps an overriding colour scheme in a module variable that wins over the browser's preference,
 * and writes scheme and background to the root element. Without a document, setters skip the page
 * and the fallback is "light".
 */
import type { SystemAppearance } from './systemAppearance.types';

const root = typeof document === 'undefined' ? undefined : document.documentElement;
let override: 'light' | 'dark' | 'unspecified' = 'unspecified';

export const systemAppearance: SystemAppearance = {
    colorScheme: () => {
        if (override !== 'unspecified') return override;
        return root && window.matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
    },
    overrideColorScheme: (scheme) => {
        override = scheme;
        if (root) root.style.colorScheme = scheme === 'unspecified' ? 'light dark' : scheme;
    },
    setRootBackground: (color) => {
        if (root) root.style.backgroundColor = color;
    },
};
