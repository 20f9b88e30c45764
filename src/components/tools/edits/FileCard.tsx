/*
 * Puts its children in a full-width tool section, inside a rounded and bordered box whose hidden
 * overflow clips what would otherwise paint over the rounded corners.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { ToolSectionView } from '../card/ToolSectionView';

/** The frame of one file on a call's page. */
export function FileCard({ children }: { children: ReactNode }) {
    return (
        <ToolSectionView fullWidth>
            <View style={styles.card}>{children}</View>
        </ToolSectionView>
    );
}

const styles = StyleSheet.create((theme) => ({
    card: { marginBottom: 12, borderRadius: 10, borderWidth: 1, borderColor: theme.colors.divider, overflow: 'hidden' },
}));
