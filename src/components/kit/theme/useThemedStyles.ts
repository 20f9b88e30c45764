import { useTheme } from 'expo-router';

type Styles = Record<PropertyKey, unknown>;

const known = new WeakMap<Styles, { theme: object; reader: Styles }>();

/** All components that hold the same styles share a reader, as long as the theme lasts. */
function readerOf(styles: Styles, theme: object): Styles {
    const last = known.get(styles);
    if (last?.theme === theme) return last.reader;
    const reader = new Proxy<Styles>({}, { get: (_, name) => styles[name] });
    known.set(styles, { theme, reader });
    return reader;
}

/**
 * On the phone every component gets its themed styles from here, by `scripts/themedStyles.cjs`: the same as ever, but read
 * through another object once the theme has changed. That tells the React compiler of it also where it compares no single
 * style, as in what is drawn on a condition. What holds no style stays as it is.
 */
export function useThemedStyles(styles: Styles): Styles {
    return readerOf(styles, useTheme());
}
