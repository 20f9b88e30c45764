import type { KeepFieldFocus } from './keepFieldFocus.types';

// The browser would give the focus to the button, and the letters that follow to nobody.
export const keepFieldFocus: KeepFieldFocus = { onMouseDown: (event) => event.preventDefault() };
