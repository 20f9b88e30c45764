import type { TextInput } from 'react-native';

/** Puts a text into a field that is not told its text with each drawing. Null where a field can only be told that way. */
export type WriteFieldText = ((field: TextInput, text: string) => void) | null;
