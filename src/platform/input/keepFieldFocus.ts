import type { KeepFieldFocus, MovesFocusInto, TakeFocusFromButton, TypeOnAfterClick } from './keepFieldFocus.types';

// On a phone a pressed button does not take the focus from the field.
export const keepFieldFocus: KeepFieldFocus = {};
export const typeOnAfterClick: TypeOnAfterClick = {};
export const takeFocusFromButton: TakeFocusFromButton = () => {};
export const movesFocusInto: MovesFocusInto = () => false;
