import type { SelectingHold } from './selectingHold.types';

// In a browser selecting text already cancels the press, and a handler would suppress the browser's menu for held text.
export const selectingHold: SelectingHold = {};
