import type { AccessibilityProps } from 'react-native';

/** The props by which a row whose name is the words inside it tells a screen reader that something works on it. */
export type RowAtWork = (isAtWork: boolean, words: string) => AccessibilityProps;
