import type { Desktop } from './desktop.types';

/** No Android device counts as a desktop, however wide its screen is. */
export const desktop: Desktop | null = null;
