import type { TextInput } from 'react-native';

/**
 * Makes a field of several lines as high as its text, where it does not grow by itself. To be called whenever the text
 * may have changed.
 */
export type GrowField = (field: TextInput | null) => void;
