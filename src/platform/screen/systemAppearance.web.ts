import type { SystemAppearance } from './systemAppearance.types';

const root = typeof document === 'undefined' ? undefined : document.documentElement;
let override: 'light' | 'dark' | 'unspecified' = 'unspecified';

if (root) {
    // Outlines the control that has the keyboard's focus, the same for all. `:where` lets any style of a view override
    // it.
    const focusRing = document.createElement('style');
    focusRing.textContent = `
        :where(:focus-visible) { outline: 2px solid #0a84ff; outline-offset: 2px }
        :where(input, textarea):focus-visible { outline-offset: -1px }`;
    document.head.append(focusRing);
}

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
