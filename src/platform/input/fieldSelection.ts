/*
 * Selects through the native field's own method, and leaves the typed caret for the field to
 * report later.
 */
import type { ReadTypedCaret, SetFieldSelection } from './fieldSelection.types';

export const setFieldSelection: SetFieldSelection = (field, { start, end }) => field.setSelection(start, end);

export const readTypedCaret: ReadTypedCaret = () => undefined;
