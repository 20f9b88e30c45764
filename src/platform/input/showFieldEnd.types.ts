import type { TextInput } from 'react-native';

/** Scrolls a text field that nobody writes in to the end of its text. */
export type ShowFieldEnd = (field: TextInput, text: string) => void;
