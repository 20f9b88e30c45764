type ColorScheme = 'light' | 'dark';

export interface SystemAppearance {
    /** The colour scheme in which the app is shown: the system's own, or the one that overrides it. */
    colorScheme(): ColorScheme;
    /** Sets the colour scheme of native dialogs, menus and scroll bars. */
    overrideColorScheme(scheme: ColorScheme | 'unspecified'): void;
    /**
     * Sets the colour that shows where no view is drawn: behind the keyboard, while the screen turns, before the first
     * view.
     */
    setRootBackground(color: string): void;
}
