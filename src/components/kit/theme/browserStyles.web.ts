import { UnistylesRuntime } from 'react-native-unistyles';

interface Style {
    /** What a style is made from: the theme, the window … Given as a list, or the browser does not draw it again. */
    uni__dependencies?: readonly number[] | null;
}

interface BrowserRuntime {
    services: { shadowRegistry: { addStyles(styles: (Style | null | undefined)[], forChild?: boolean): unknown } };
}

/**
 * Where a view has several styles that each follow the theme, Unistyles 3.3 merges their lists of dependencies into
 * something that is no list, and the view keeps its colours when the theme changes. Here the last word is a list of all.
 */
function followThemeInCombinedStyles(): void {
    const { shadowRegistry } = (UnistylesRuntime as unknown as BrowserRuntime).services;
    const addStyles = shadowRegistry.addStyles;
    shadowRegistry.addStyles = (styles, forChild) => {
        const lists = styles.flatMap((style) => (style?.uni__dependencies ? [style.uni__dependencies] : []));
        if (lists.length < 2) return addStyles(styles, forChild);
        // Nothing in between, so that the list replaces what was merged instead of joining it.
        const all = [{ uni__dependencies: null }, { uni__dependencies: [...new Set(lists.flat())] }];
        return addStyles([...styles, ...all], forChild);
    };
}

/**
 * Chromium tells of a change only while nobody has read the new value. Unistyles reads its own queries with every style,
 * so that it misses the change when something is drawn in that very moment. Nobody reads this one.
 */
function followSystemTheme(): void {
    window.matchMedia('(prefers-color-scheme: dark)').addEventListener('change', () => {
        if (UnistylesRuntime.hasAdaptiveThemes) UnistylesRuntime.updateTheme('dark', (theme) => theme);
    });
}

/** What Unistyles 3.3 leaves undone in a browser. */
export function mendStyles(): void {
    followThemeInCombinedStyles();
    followSystemTheme();
}
