/** The phone follows the theme in combined styles by itself. */
export function followThemeInCombinedStyles(): void {}
