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
 * On the phone `scripts/themedStyles.cjs` makes every component read its themed styles through this hook. The styles
 * are the same, but are read through a new object once the theme has changed. By this object the React compiler notices
 * the change also where it compares no single style, as in elements that are drawn on a condition. Elements that read
 * no style are not drawn again.
 */
export function useThemedStyles(styles: Styles): Styles {
    return readerOf(styles, useTheme());
}
