// A view imported from 'react-native' is swapped for one that registers with the themed styles, each for itself. A long
// diff has tens of thousands, so its rows take these, which the swap passes over, and styles from `useRowLook`.
export { Pressable, Text, View } from 'react-native';
