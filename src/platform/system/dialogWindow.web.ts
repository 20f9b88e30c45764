import type { DialogWindow } from './dialogWindow.types';

/** No delay: until the field has the focus, the letters that are typed would go to the page under the dialog. */
export const dialogWindow: DialogWindow = { animation: 'none', keyboardDelay: 0 };
