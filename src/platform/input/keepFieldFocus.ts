import type { KeepFieldFocus } from './keepFieldFocus.types';

// A button takes no focus here.
export const keepFieldFocus: KeepFieldFocus = {};
