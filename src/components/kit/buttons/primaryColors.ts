import type { Theme } from '@/constants/theme';

interface PrimaryColors {
    background: string;
    /** Text, icon and spinner. */
    tint: string;
    /** The background while the button cannot be pressed. */
    disabled: string;
}

/**
 * In the dark theme the button has colours of its own: the theme's primary colour is black there too, and the button
 * could not be told from the page.
 */
export function primaryColors({ dark, colors }: Pick<Theme, 'dark' | 'colors'>): PrimaryColors {
    return dark ? { background: '#F5F5F5', tint: '#111111', disabled: '#3A3A3C' } : colors.button.primary;
}
