import type { AccessibilityProps } from 'react-native';

/** The props by which a screen reader says a button's name, and after it the value that the button shows. */
export type SpokenValue = (name: string, value: string | undefined) => AccessibilityProps;
