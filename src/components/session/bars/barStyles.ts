import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';

/**
 * How much of an agent's text a bar lays out. The text may be of any length, and the bar's lines hold less than this.
 */
export const LONGEST_LINE = 500;

export const barStyles = StyleSheet.create((theme) => ({
    panel: {
        marginBottom: 8,
        paddingHorizontal: 12,
        paddingVertical: 8,
        borderRadius: 14,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surfaceHigh,
    },
    row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    wide: { flex: 1 },
    title: { ...Typography.default('semiBold'), fontSize: 14, color: theme.colors.text },
    small: { fontSize: 13, color: theme.colors.textSecondary },
    quiet: { color: theme.colors.textSecondary },
}));
