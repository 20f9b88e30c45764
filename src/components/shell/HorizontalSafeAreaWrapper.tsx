import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';

/** Keeps every screen clear of cut-outs at the sides. Top and bottom belong to the screens. */
export function HorizontalSafeAreaWrapper({ children }: { children: ReactNode }) {
    return <View style={styles.page}>{children}</View>;
}

const styles = StyleSheet.create((theme, rt) => ({
    page: {
        flex: 1,
        paddingLeft: rt.insets.left,
        paddingRight: rt.insets.right,
        backgroundColor: theme.colors.groupped.background,
    },
}));
