import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';

/** What stands in for a transcript: a centred column of a picture, a title and a few quiet lines. */
export const placeholderStyles = StyleSheet.create((theme) => ({
    column: { alignItems: 'center', gap: 8, maxWidth: '100%', paddingHorizontal: 32, paddingVertical: 16 },
    narrow: { maxWidth: '100%' },
    icon: { marginBottom: 4, color: theme.colors.textSecondary },
    title: {
        ...Typography.default('semiBold'),
        maxWidth: '100%',
        fontSize: 18,
        lineHeight: 24,
        textAlign: 'center',
        color: theme.colors.text,
    },
    line: { maxWidth: '100%', fontSize: 15, lineHeight: 21, textAlign: 'center', color: theme.colors.textSecondary },
}));
