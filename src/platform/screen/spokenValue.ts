/*
 * Hands over name and value separately, so the name stays the same when the value changes.
 */
import type { SpokenValue } from './spokenValue.types';

export const spokenValue: SpokenValue = (name, value) => ({ 'aria-label': name, accessibilityValue: { text: value } });
