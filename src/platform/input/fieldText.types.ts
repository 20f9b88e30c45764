import type { TextInput } from 'react-native';

/** Writes into a text field that has no `value` prop. Null on a platform where only that prop can change the text. */
export type WriteFieldText = ((field: TextInput, text: string) => void) | null;
