import { PixelRatio } from 'react-native';

/** A limit of lines for a text that grows with the system's letters: what fits at their usual size still fits. */
export const scaledLines = (lines: number): number => Math.ceil(lines * PixelRatio.getFontScale());

/** From this size on, two texts side by side in a row of a phone break in the middle of their words. */
export const hasLargeLetters = (): boolean => PixelRatio.getFontScale() >= 1.3;
