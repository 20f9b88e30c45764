import type { KeepFieldFocus, TakeFocusFromButton } from './keepFieldFocus.types';

// A button takes no focus here.
export const keepFieldFocus: KeepFieldFocus = {};
export const takeFocusFromButton: TakeFocusFromButton = () => {};
