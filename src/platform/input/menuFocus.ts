import type { TakeMenuFocus } from './menuFocus.types';

/** A phone has no keyboard focus, and the focus of its screen reader is not the app's to move. */
export const takeMenuFocus: TakeMenuFocus = () => () => {};
