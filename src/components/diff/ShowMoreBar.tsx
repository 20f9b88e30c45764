/*
 * Draws the bar that stands for the folded rows of a diff and hands a press to `onPress`. While
 * `busy` is true it shows a spinner and takes no presses, so an unfolding that is still being
 * prepared cannot be asked for twice from here.
 */
import { Pressable, Text } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Spinner } from '@/components/kit/Spinner';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { useDiffPalette } from './useDiffPalette';

export function ShowMoreBar({ count, busy, onPress }: { count: number; busy: boolean; onPress: () => void }) {
    const { hunkText } = useDiffPalette();
    // One string serves as both the visible text and the accessible name, so the two cannot drift
    // apart.
    const label = t('diff.showMoreLines', { count });
    return (
        <Pressable
            role="button"
            aria-label={label}
            aria-busy={busy}
            disabled={busy}
            onPress={onPress}
            style={styles.bar}
        >
            {busy && <Spinner label={null} color={hunkText} />}
            <Text style={styles.label}>{label}</Text>
        </Pressable>
    );
}

/**
 * `minHeight` rather than a fixed height lets the bar grow with larger letters.
 */
const styles = StyleSheet.create(({ colors }) => ({
    bar: {
        minHeight: 44,
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'center',
        gap: 8,
        borderTopWidth: StyleSheet.hairlineWidth,
        borderTopColor: colors.divider,
        backgroundColor: colors.diff.hunkHeaderBg,
    },
    label: { ...Typography.default('semiBold'), fontSize: 13, color: colors.diff.hunkHeaderText },
}));
