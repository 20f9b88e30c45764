import type { TextInput } from 'react-native';

/** Puts the caret, or a selection, into a text field. */
export type SetFieldSelection = (field: TextInput, selection: { start: number; end: number }) => void;
