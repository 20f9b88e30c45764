/*
 * Measures the contrast of the primary button's colours in both themes, using the relative
 * luminance and contrast ratio of WCAG.
 */
import { expect, it } from 'vitest';
import { darkTheme, lightTheme } from '@/constants/theme';
import { primaryColors } from './primaryColors';

/**
 * Needs the form #RRGGBB: with #FFF the last slice is empty and the result is NaN.
 */
function luminance(color: string): number {
    const channels = [1, 3, 5].map((start) => Number.parseInt(color.slice(start, start + 2), 16) / 255);
    const [red, green, blue] = channels.map((value) =>
        value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4,
    );
    return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}

/**
 * Sorting makes the order of the arguments irrelevant. Black and white give 1.05 / 0.05 = 21,
 * equal colours 1.
 */
function contrast(first: string, second: string): number {
    const [low, high] = [luminance(first), luminance(second)].sort((a, b) => a - b);
    return (high! + 0.05) / (low! + 0.05);
}

it.each([lightTheme, darkTheme])('a primary button stands out from every ground (dark: $dark)', (theme) => {
    const { background, tint, disabled } = primaryColors(theme);
    const { surface, surfaceHigh, surfaceHighest } = theme.colors;
    for (const ground of [surface, surfaceHigh, surfaceHighest, theme.colors.groupped.background]) {
        // Checked first, since the luminance of any other notation would be meaningless.
        expect(ground).toMatch(/^#[\dA-F]{6}$/i);
        expect(contrast(background, ground)).toBeGreaterThan(3);
        expect(contrast(background, ground)).toBeGreaterThan(contrast(disabled, ground));
    }
    expect(contrast(tint, background)).toBeGreaterThan(4.5);
});
