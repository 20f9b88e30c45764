import type { SpokenValue } from './spokenValue.types';

/** A browser's button has no value, so its name carries it. */
export const spokenValue: SpokenValue = (name, value) => ({ 'aria-label': value ? `${name}, ${value}` : name });
