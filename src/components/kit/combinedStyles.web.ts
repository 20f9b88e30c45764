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
export function followThemeInCombinedStyles(): void {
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
