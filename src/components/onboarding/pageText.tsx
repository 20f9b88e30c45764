/*
 * Gives the onboarding pages one look for titles and body texts. Both components only choose
 * styles from the shared sheet at the end.
 */
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

interface PageTitleProps {
    children: string;
    isCentered?: boolean;
    isFailure?: boolean;
}

/** The title of one of the pages of the first steps. */
export function PageTitle({ children, isCentered, isFailure }: PageTitleProps) {
    return (
        <Text role="heading" style={[styles.title, isCentered && styles.centered, isFailure && styles.failure]}>
            {children}
        </Text>
    );
}

/**
 * Takes nodes and not just a string, so that a part of a sentence can have its own style, as the
 * address in the install step does.
 */
export function PageBody({ children, isCentered }: { children: ReactNode; isCentered?: boolean }) {
    return <Text style={[styles.body, isCentered && styles.centered]}>{children}</Text>;
}

/**
 * The failure style must stay after the title style in the title's list, since the later colour
 * wins.
 */
const styles = StyleSheet.create((theme) => ({
    title: { ...Typography.default('semiBold'), fontSize: 22, lineHeight: 28, color: theme.colors.text },
    body: { fontSize: 15, lineHeight: 22, color: theme.colors.textSecondary },
    failure: { color: theme.colors.textDestructive },
    centered: { textAlign: 'center' },
}));
