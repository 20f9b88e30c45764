import type { ViewNode } from './views';

type Theme = Record<string, unknown>;
type Sheet = Record<string, object | ((...values: unknown[]) => object)>;

/** The last two bits of red, green and blue tell from which theme a colour comes. No ordinary grey has these bits. */
const MARKS = { light: [1, 2, 1], dark: [2, 1, 2] };
export type ThemeName = keyof typeof MARKS;

export interface PlayedThemes {
    /** The phone is switched to dark or light while the app is open. */
    switchTo(scheme: ThemeName): void;
    /** What is drawn on the screen in a colour of this theme, a line each. */
    drawnIn(theme: ThemeName): string[];
}

interface ThemePlayer extends PlayedThemes {
    runtime: object;
    styleSheet: object;
}

interface Surroundings {
    /** The size of the window, its insets and so on. */
    window: object;
    views(): ViewNode[];
    emit(name: string, event: object): void;
    onCrash(error: unknown): void;
}

/** A copy of the theme with marked colours, which are also added to `colours`. */
function marked(value: unknown, name: ThemeName, colours: Set<number>): unknown {
    if (typeof value === 'string') {
        const [, alpha] = /^rgba\(.*, ([\d.]+)\)$/.exec(value) ?? [];
        const parts = alpha ? value.match(/\d+/g)!.slice(0, 3).map(Number) : [...Buffer.from(value.slice(1), 'hex')];
        if (parts.length !== 3) return value;
        const bytes = Buffer.from(parts.map((part, at) => (part & ~3) | MARKS[name][at]!));
        colours.add(bytes.readUIntBE(0, 3));
        return alpha ? `rgba(${[...bytes, alpha].join(', ')})` : `#${bytes.toString('hex')}`;
    }
    if (Array.isArray(value)) return value.map((part) => marked(part, name, colours));
    if (typeof value !== 'object' || value === null) return value;
    return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, marked(part, name, colours)]));
}

/**
 * The runtime of the themed styles. `styles.x` is a copy of the theme's values, and another object after the theme has
 * changed. The phone itself gives the new colours to the views on the screen. But wherever an animation has cloned a
 * view, React's next drawing takes them back. So only what React was told counts here.
 */
export function playThemes({ window, views, emit, onCrash }: Surroundings): ThemePlayer {
    const themes: Partial<Record<string, Theme>> = {};
    const colours = { light: new Set<number>(), dark: new Set<number>() };
    const listeners = new Set<(dependencies: number[]) => void>();
    const miniRuntime = { ...window, themeName: 'light' as ThemeName, colorScheme: 'light' as ThemeName };
    let isAdaptive = true;
    let changes = 0;
    let isChanging = false;

    const change = (name: ThemeName, isForced = false) => {
        if (miniRuntime.themeName === name && !isForced) return;
        if (isChanging) onCrash(new Error('All views are changed twice at once'));
        isChanging = true;
        miniRuntime.themeName = name;
        setImmediate(() => {
            isChanging = false;
            changes += 1;
            for (const listener of [...listeners]) listener([0, 1]);
        });
    };
    const copy = (style: () => object) => ({ unistyles_played: { uni__getStyles: style }, ...style() });
    const create = (given: Sheet | ((theme: unknown, runtime: object) => Sheet)) => {
        let made: { sheet: Sheet; copies: Record<string, object>; at: number } | undefined;
        const latest = () => {
            if (typeof given !== 'function') made ??= { sheet: given, copies: {}, at: 0 };
            else if (made?.at !== changes) {
                made = { sheet: given(themes[miniRuntime.themeName], miniRuntime), copies: {}, at: changes };
            }
            return made!;
        };
        const get = (_: object, name: string) => {
            const { sheet, copies } = latest();
            const styleOf = (...values: unknown[]) => {
                const style = latest().sheet[name]!;
                return typeof style === 'function' ? style(...values) : style;
            };
            if (typeof sheet[name] === 'function') return (...values: unknown[]) => copy(() => styleOf(...values));
            if (sheet[name]) copies[name] ??= copy(styleOf);
            return copies[name];
        };
        return new Proxy({}, { get: get as ProxyHandler<object>['get'] });
    };

    const isOf = (value: unknown, name: ThemeName) =>
        colours[name].has(
            typeof value === 'number'
                ? value >>> 24 && value & 0xffffff
                : Number.parseInt(/^#(\w{6})/.exec(`${value}`)?.[1] ?? '', 16),
        );
    /** All values inside a property, with their paths. */
    const leaves = (path: string, value: unknown): [string, unknown][] =>
        typeof value === 'object' && value !== null
            ? Object.entries(value).flatMap(([key, part]) => leaves(`${path}.${key}`, part))
            : [[path, value]];
    const wordsIn = ({ props, children }: ViewNode): unknown[] => [
        props.accessibilityLabel ?? props.text ?? [],
        ...children.flatMap(wordsIn),
    ];
    return {
        runtime: {
            ...window,
            miniRuntime,
            getTheme: (name: string = miniRuntime.themeName) => themes[name],
            setAdaptiveThemes: (is: boolean) => {
                isAdaptive = is;
                if (is) change(miniRuntime.colorScheme);
            },
            setTheme: (name: ThemeName) => change(name),
            updateTheme: (name: ThemeName) => change(name, true),
        },
        styleSheet: {
            configure: (given: { themes: Record<ThemeName, Theme> }) => {
                for (const name of ['light', 'dark'] as const) {
                    themes[name] = marked(given.themes[name], name, colours[name]) as Theme;
                }
            },
            create,
            addChangeListener: (listener: (dependencies: number[]) => void) => {
                listeners.add(listener);
                return () => void listeners.delete(listener);
            },
        },
        switchTo: (scheme) => {
            miniRuntime.colorScheme = scheme;
            emit('appearanceChanged', { colorScheme: scheme });
            if (isAdaptive) change(scheme);
        },
        drawnIn: (name) =>
            views().flatMap((view) =>
                leaves(view.name, view.props)
                    .filter(([path, value]) => /color|fill|stroke|gradient/i.test(path) && isOf(value, name))
                    .map(([path]) => `${path} at "${wordsIn(view).flat().join(' ').slice(0, 60)}"`),
            ),
    };
}
