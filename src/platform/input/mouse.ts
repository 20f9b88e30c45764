import type { Mouse } from './mouse.types';

/**
 * A button that no mouse has, because 0 would mean the left one. With the left button the gesture library would wait
 * for its release, but Android's event for that never reaches the library, which would keep every click and touch from
 * the app meanwhile.
 */
export const mouse: Mouse = { dragButtons: 1 << 10 };
