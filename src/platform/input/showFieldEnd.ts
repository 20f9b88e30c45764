import type { ShowFieldEnd } from './showFieldEnd.types';

/** The phone keeps the caret in sight, also without the focus. */
export const showFieldEnd: ShowFieldEnd = (field, { length }) => field.setSelection(length, length);
