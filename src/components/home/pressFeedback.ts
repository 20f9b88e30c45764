import { StyleSheet } from 'react-native-unistyles';

// A row answers a finger without being rendered again: there are many rows, and fingers are quick.

/** On the phone. Grey shows on every ground. */
export const ripple = { color: 'rgba(128, 128, 128, 0.24)', foreground: true };

/** In a browser. */
export const pressFeedback = StyleSheet.create((theme) => ({
    row: { _web: { _active: { backgroundColor: theme.colors.surfacePressed } } },
}));
