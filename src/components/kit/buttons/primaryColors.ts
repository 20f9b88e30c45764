import type { Theme } from '@/constants/theme';

interface PrimaryColors {
    background: string;
    /** Text, icon and spinner. */
    tint: string;
    /** The background while there is nothing to press. */
    disabled: string;
}

/** The theme's own primary colours are black in the dark theme too, where the button would vanish in its ground. */
export function primaryColors({ dark, colors }: Pick<Theme, 'dark' | 'colors'>): PrimaryColors {
    return dark ? { background: '#F5F5F5', tint: '#111111', disabled: '#3A3A3C' } : colors.button.primary;
}
