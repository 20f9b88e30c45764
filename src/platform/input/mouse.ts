import type { Mouse } from './mouse.types';

/**
 * One that no mouse has, since none at all would mean the left one. The gesture library would wait for its release, of
 * which Android's event does not reach it, and meanwhile keep every click and touch from the app.
 */
export const mouse: Mouse = { dragButtons: 1 << 10 };
