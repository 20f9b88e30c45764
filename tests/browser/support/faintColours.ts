import { darkTheme, lightTheme } from '@/constants/theme';

export type Scheme = 'light' | 'dark';

/** A text that stands out less from its ground than the guidelines ask. Colours are written "#rrggbb". */
export interface FaintText {
    ink: string;
    ground: string;
    /** Of the ink and of every view around it, multiplied. */
    opacity: number;
    contrast: number;
}

/** No colour of the themes is fainter than this on a ground that is meant for it. */
const FAINTEST = 2;

const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** Whether the design itself has it so. Any other colour, and one of these that is dimmed or lost in its ground, is a fault. */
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
        // A field that cannot be written in.
        [colors.input.placeholder, 0.58],
        // The gate's card, in the moment before it leaves.
        [colors.textSecondary, 0.6],
    ];
    return dimmed.some((look) => same(look[0], ink) && look[1] === opacity);
}
