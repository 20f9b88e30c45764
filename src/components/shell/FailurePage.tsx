import type { ReactNode } from 'react';
import { ScrollView } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useSafeArea } from '@/platform/screen/safeArea';
import { errorMessage } from '@/utils/errors/errorMessage';

interface Props {
    title: string;
    error: unknown;
    /** The buttons that lead on from here. */
    children: ReactNode;
}

/** Takes the place of something that cannot be shown, and says why. */
export function FailurePage({ title, error, children }: Props) {
    const paddingTop = useSafeArea().top + 24;
    return (
        <ScrollView style={styles.page} contentContainerStyle={[styles.content, { paddingTop }]}>
            <Text role="heading" style={styles.title}>
                {title}
            </Text>
            <Text selectable style={styles.reason}>
                {errorMessage(error)}
            </Text>
            {children}
        </ScrollView>
    );
}

const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    content: {
        flexGrow: 1,
        justifyContent: 'center',
        gap: 12,
        width: '100%',
        maxWidth: 420,
        alignSelf: 'center',
        paddingHorizontal: 24,
        paddingBottom: rt.insets.bottom + 24,
    },
    title: { ...Typography.default('semiBold'), fontSize: 22, textAlign: 'center', color: theme.colors.text },
    reason: {
        marginBottom: 20,
        fontSize: 15,
        lineHeight: 21,
        textAlign: 'center',
        color: theme.colors.textSecondary,
    },
}));
