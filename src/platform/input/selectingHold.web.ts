import type { SelectingHold } from './selectingHold.types';

// A selection ends the press here, and a handler would take the browser's menu from whoever holds a text.
export const selectingHold: SelectingHold = {};
