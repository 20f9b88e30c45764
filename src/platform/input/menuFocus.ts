import type { TakeMenuFocus } from './menuFocus.types';

/** A phone has no such focus: what a screen reader rests on is its own affair. */
export const takeMenuFocus: TakeMenuFocus = () => () => {};
