import { PixelRatio } from 'react-native';

/**
 * Raises a limit of lines with the system's font size, so that a text which fits at the usual size also fits in large
 * letters.
 */
export const scaledLines = (lines: number): number => Math.ceil(lines * PixelRatio.getFontScale());

/** From this size on, two texts side by side in a row of a phone break in the middle of their words. */
export const hasLargeLetters = (): boolean => PixelRatio.getFontScale() >= 1.3;
