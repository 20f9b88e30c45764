import { UnistylesRuntime } from 'react-native-unistyles';

interface Style {
    /** What a style is made from: the theme, the window … Given as a list, or the browser does not draw it again. */
    uni__dependencies?: readonly (number | string)[] | null;
}

/** Where a style comes from. It keeps that in a member with a name by chance. */
interface Origin {
    __uni__stylesheet: object;
    __uni__key: string;
}

/** All rules of the page. */
interface Rules {
    styleTag: HTMLStyleElement | null;
    add(className: string, style: Style): void;
    getStyles(): string;
    /** Writes them all into the page again. */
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
            /** A view has taken a class, or given it up. */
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

/** So many rules may be appended before those that no view has any more are swept out. */
const RULES_BETWEEN_SWEEPS = 2_000;

/** Tells the styles of all sheets apart. */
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
 * something that is no list, and the view keeps its colours when the theme changes. Here the last word is a list of all.
 * And styles that look the same in one theme get the same class, by which they would look the same in the other one too.
 * What else stands in that list keeps them apart, and means nothing else: the names of the styles that follow the theme,
 * and the colours of those that do not.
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
        // Nothing in between, so that the list replaces what was merged instead of joining it.
        const all = [{ uni__dependencies: null }, { uni__dependencies: [...new Set(lists)] }];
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

/**
 * While it follows the system, Unistyles remembers the scheme of the start: when that is the one chosen next, it would see
 * no change and draw nothing again.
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
 * anew: each spinner in a transcript would cost frames. Here a new rule is appended, and an old one left lying.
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

/** So many classes stay for good. Only values that change all the time make more. */
const KEPT_CLASSES = 1_000;

/**
 * Unistyles forgets a class with its last view and makes it anew for the next, and each new rule has the browser sort all
 * others again: every tool call's spinner would cost a frame. Here the classes that come first stay.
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

/** The classes of a list of styles, found by following its members. */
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

/** What Unistyles 3.3 leaves undone in a browser. */
export function mendStyles(): void {
    followThemeInEachStyle();
    followSystemTheme();
    drawChosenTheme();
    appendRules();
    keepClasses();
    rememberClasses();
}
