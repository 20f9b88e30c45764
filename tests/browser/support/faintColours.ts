import { darkTheme, lightTheme } from '@/constants/theme';

export type Scheme = 'light' | 'dark';

/** A text with less contrast to its ground than the guidelines ask for. Colours are written "#rrggbb". */
export interface FaintText {
    ink: string;
    ground: string;
    /** The opacities of the text and of every view around it, multiplied. */
    opacity: number;
    contrast: number;
}

/** No colour of the themes has less contrast on a ground that is meant for it. */
const FAINTEST = 2;

const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/**
 * Whether the design itself wants the text like this. Any other faint colour is a fault, and so is one of these if it
 * is dimmed or lost in its ground.
 */
export function isByDesign({ ink, ground, opacity, contrast }: FaintText, scheme: Scheme): boolean {
    const { colors } = scheme === 'dark' ? darkTheme : lightTheme;
    const { diff, status } = colors;
    const signals = [
        colors.textLink,
        colors.textDestructive,
        colors.success,
        colors.warning,
        colors.warningCritical,
        colors.radio.active,
        colors.gitAddedText,
        colors.gitRemovedText,
        status.working,
        diff.lineNumberText,
        diff.sectionText,
        diff.syntax.function,
    ];
    if (opacity === 1 && signals.some((signal) => same(signal, ink))) return contrast >= FAINTEST;
    // The button of the question form.
    if (opacity === 1) return same(ink, colors.button.primary.tint) && same(ground, colors.textLink);
    const dimmed: [ink: string, opacity: number][] = [
        // The placeholder of a disabled field.
        [colors.input.placeholder, 0.58],
        // The card of the voice gate, in the moment before it disappears.
        [colors.textSecondary, 0.6],
    ];
    return dimmed.some((look) => same(look[0], ink) && look[1] === opacity);
}
