import type { DialogWindow } from './dialogWindow.types';

/** Keys already go somewhere: until the window has come, they would reach the page under it. */
export const dialogWindow: DialogWindow = { animation: 'none', keyboardDelay: 0 };
