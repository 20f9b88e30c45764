import type { Desktop } from './desktop.types';

/** No Android device is one, however wide. */
export const desktop: Desktop | null = null;
