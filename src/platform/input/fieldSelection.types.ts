import type { TextInput } from 'react-native';

/** Puts the caret, or a selection, into a text field. */
export type SetFieldSelection = (field: TextInput, selection: { start: number; end: number }) => void;

/** Where the caret stands in a field that has just told of a new text. Undefined if the field tells that only later. */
export type ReadTypedCaret = (field: TextInput | null) => number | undefined;
