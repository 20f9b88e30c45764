type ColorScheme = 'light' | 'dark';

export interface SystemAppearance {
    /** What the app is shown in: the system's own scheme, or the one that overrides it. */
    colorScheme(): ColorScheme;
    /** Sets what native dialogs, menus and scroll bars are drawn in. */
    overrideColorScheme(scheme: ColorScheme | 'unspecified'): void;
    /** What shows where no view is drawn: behind the keyboard, while the screen turns, before the first view. */
    setRootBackground(color: string): void;
}
