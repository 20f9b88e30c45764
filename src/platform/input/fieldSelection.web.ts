/*
 * Treats the field as the browser's textarea, whose selection can be set and read at once.
 */
import type { ReadTypedCaret, SetFieldSelection } from './fieldSelection.types';

export const setFieldSelection: SetFieldSelection = (field, { start, end }) =>
    (field as unknown as HTMLTextAreaElement).setSelectionRange(start, end);

/**
 * A caret at 0 stays 0.
 */
export const readTypedCaret: ReadTypedCaret = (field) =>
    (field as unknown as HTMLTextAreaElement | null)?.selectionEnd ?? undefined;
