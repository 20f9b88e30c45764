import { StyleSheet } from 'react-native-unistyles';

/** For the view in which a file's lines scroll up and down. */
export const linesStyles = StyleSheet.create((_, rt) => ({
    scroller: { flex: 1, _web: { overflowAnchor: 'none' } },
    content: { flexGrow: 1, paddingTop: 8, paddingBottom: 16 + rt.insets.bottom },
}));
