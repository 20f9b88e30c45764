// The styles' Babel plugin replaces views that are imported from 'react-native' by ones that register with the themed
// styles, each by itself. A long diff has tens of thousands of views, so its rows import them from here, which the
// plugin leaves alone, and take their styles from `useRowLook`.
export { Pressable, Text, View } from 'react-native';
