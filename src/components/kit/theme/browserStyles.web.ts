import { UnistylesRuntime } from 'react-native-unistyles';

interface Style {
    /** What the style depends on: the theme, the window … In a browser the style is redrawn only if this is a list. */
    uni__dependencies?: readonly (number | string)[] | null;
}

/** Where a style comes from. Unistyles keeps this in a member of the style that has a random name. */
interface Origin {
    __uni__stylesheet: object;
    __uni__key: string;
}

/** The CSS rules that Unistyles has written into the page. */
interface Rules {
    styleTag: HTMLStyleElement | null;
    add(className: string, style: Style): void;
    getStyles(): string;
    /** Writes all rules into the page again. */
    recreate(): void;
    reset(): void;
}

interface Classes {
    hash: string;
}

interface BrowserRuntime {
    services: {
        shadowRegistry: {
            addStyles(styles: (Style | null | undefined)[], forChild?: boolean): Classes;
            getScopedTheme(): unknown;
            /** Called when a view takes a class (`add`), and when it gives the class up (`remove`). */
            add(view: unknown, className?: string): void;
            remove(view: unknown, className?: string): void;
        };
        registry: {
            css: Rules;
            /** The classes that have a rule. */
            stylesCache: Set<string>;
        };
        listener: { emitChanges(dependencies: number[]): void };
    };
}

/** How many rules are appended before the sheet is written again, without those that no view uses any more. */
const RULES_BETWEEN_SWEEPS = 2_000;

/** Returns a function that names each style by its sheet and its key, so that no two styles have the same name. */
function createNaming(): (style: Style) => string[] {
    const sheets = new WeakMap<object, number>();
    let count = 0;
    return (style) => {
        const origin = Object.entries(style).find(([key]) => key.startsWith('unistyles_'))?.[1] as Origin | undefined;
        if (!origin?.__uni__stylesheet) return [];
        const { __uni__stylesheet: sheet, __uni__key: key } = origin;
        if (!sheets.has(sheet)) sheets.set(sheet, ++count);
        return [`${sheets.get(sheet)}.${key}`];
    };
}

const fixedColors = (style: Style): string[] =>
    Object.entries(style).flatMap(([key, value]) => (/color$/i.test(key) ? `${key} ${value}` : []));

/**
 * Where a view has several styles that each follow the theme, Unistyles 3.3 merges their lists of dependencies into
 * something that is no list, and the view keeps its colours when the theme changes. So this adds one more style, with a
 * proper list of all the dependencies.
 *
 * Unistyles also gives one class to styles that look the same in the current theme, even if they differ in the other
 * one. Further entries in the list keep such styles apart, and have no other effect: the names of the styles that
 * follow the theme, and the colours of those that do not.
 */
function followThemeInEachStyle(): void {
    const { shadowRegistry } = (UnistylesRuntime as unknown as BrowserRuntime).services;
    const addStyles = shadowRegistry.addStyles;
    const namesOf = createNaming();
    shadowRegistry.addStyles = (styles, forChild) => {
        if (!styles.some((style) => style?.uni__dependencies)) return addStyles(styles, forChild);
        const lists = styles.flatMap((style) => {
            if (!style) return [];
            return style.uni__dependencies ? [...style.uni__dependencies, ...namesOf(style)] : fixedColors(style);
        });
        // The null clears what was merged, so that the list replaces it instead of being merged into it.
        const all = [{ uni__dependencies: null }, { uni__dependencies: [...new Set(lists)] }];
        return addStyles([...styles, ...all], forChild);
    };
}

/**
 * Chromium reports a change of the system's theme only to media queries whose new value nobody has read yet. Unistyles
 * reads its own queries with every style, so it misses a change that comes while something is being drawn. Nobody reads
 * this query.
 */
function followSystemTheme(): void {
    window.matchMedia('(prefers-color-scheme: dark)').addEventListener('change', () => {
        if (UnistylesRuntime.hasAdaptiveThemes) UnistylesRuntime.updateTheme('dark', (theme) => theme);
    });
}

/**
 * While Unistyles follows the system, it still remembers the theme with which the app started. If the user then chooses
 * that theme, Unistyles sees no change and redraws nothing. `updateTheme` makes it redraw.
 */
function drawChosenTheme(): void {
    const { setTheme } = UnistylesRuntime;
    UnistylesRuntime.setTheme = (name) => {
        setTheme(name);
        UnistylesRuntime.updateTheme(name, (theme) => theme);
    };
}

/**
 * For every rule that comes or goes, Unistyles writes its whole sheet again, and the browser then styles the whole page
 * anew: each spinner in a transcript would cost frames. Here a new rule is appended, and an old one stays until the
 * next sweep.
 */
function appendRules(): void {
    const { services } = UnistylesRuntime as unknown as BrowserRuntime;
    const all = services.registry.css;
    const { add, recreate } = all;
    const one = new (all.constructor as new (given: typeof services) => Rules)(services);
    one.styleTag = null;
    let appended = 0;
    all.recreate = () => {};
    all.add = (className, style) => {
        add(className, style);
        one.reset();
        one.add(className, style);
        const [text, sheet] = [one.getStyles(), all.styleTag?.sheet];
        if (!sheet || text.includes('@media') || ++appended % RULES_BETWEEN_SWEEPS === 0) return recreate();
        for (const [rule] of text.matchAll(/[^{}]+\{[^{}]*\}/g)) sheet.insertRule(rule, sheet.cssRules.length);
    };
}

/** How many classes are kept for good. More than these come only from values that change all the time. */
const KEPT_CLASSES = 1_000;

/**
 * Unistyles drops a class when its last view goes, and makes it again for the next view. Each new rule has the browser
 * sort all others again: every tool call's spinner would cost a frame. So the first classes of the page are kept.
 */
function keepClasses(): void {
    const { shadowRegistry } = (UnistylesRuntime as unknown as BrowserRuntime).services;
    const { add, remove } = shadowRegistry;
    const kept = new Set<string | undefined>();
    shadowRegistry.add = (view, className) => {
        if (kept.size < KEPT_CLASSES) kept.add(className);
        if (!kept.has(className)) add(view, className);
    };
    shadowRegistry.remove = (view, className) => {
        if (!kept.has(className)) remove(view, className);
    };
}

/** A tree in which each step is one more style of a list. The node at the end holds the classes of that list. */
interface Remembered {
    classes?: Classes;
    longer?: WeakMap<Style, Remembered>;
}

/**
 * Each time a view is drawn, Unistyles merges and hashes its styles to learn their class. Here the same styles get the
 * same class at once, until the theme or the window changes.
 */
function rememberClasses(): void {
    const { shadowRegistry, registry, listener } = (UnistylesRuntime as unknown as BrowserRuntime).services;
    const { addStyles } = shadowRegistry;
    const { emitChanges } = listener;
    let all: Remembered = {};
    listener.emitChanges = (dependencies) => {
        all = {};
        emitChanges(dependencies);
    };
    shadowRegistry.addStyles = (styles, forChild) => {
        if (forChild || shadowRegistry.getScopedTheme()) return addStyles(styles, forChild);
        let found = all;
        for (const style of styles) {
            if (!style) continue;
            found.longer ??= new WeakMap();
            if (!found.longer.has(style)) found.longer.set(style, {});
            found = found.longer.get(style)!;
        }
        if (!found.classes || !registry.stylesCache.has(found.classes.hash)) found.classes = addStyles(styles);
        return found.classes;
    };
}

/** Corrects what Unistyles 3.3 does wrong in a browser. */
export function mendStyles(): void {
    followThemeInEachStyle();
    followSystemTheme();
    drawChosenTheme();
    appendRules();
    keepClasses();
    rememberClasses();
}
