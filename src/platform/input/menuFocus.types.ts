import type { View } from 'react-native';

/**
 * Moves the keyboard's focus into a menu that has opened over the page, to its chosen row. Returns a function that
 * moves the focus back to where it was.
 */
export type TakeMenuFocus = (menu: View | null) => () => void;
