import type { DialogWindow } from './dialogWindow.types';

/** A keyboard that is asked for while the window opens does not come, or stutters. */
export const dialogWindow: DialogWindow = { animation: 'fade', keyboardDelay: 200 };
