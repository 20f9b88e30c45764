/*
 * Shows a running start by voice as a card with a spinner, a title, the current step and a button
 * to cancel. The card holds no progress itself: the parent passes `start` anew as the phase
 * changes, and removes the card when the start is over. Its one rule of its own is that cancelling
 * becomes possible only after a short wait.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { useHasElapsed } from '@/components/kit/useHasElapsed';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';

interface Props {
    /**
     * `createsBot` only chooses the title. `step` may be null, and then the second line is left
     * out.
     */
    start: { createsBot: boolean; step: string | null };
    onCancel: () => void;
}

/**
 * For this long the start cannot be cancelled: the card appears under the finger, and a quick second tap was meant for
 * the microphone.
 */
const CANCEL_AFTER_MS = 600;

/** How far a start by voice has come, and the way out of it. */
export function VoiceStartProgressCard({ start, onCancel }: Props) {
    const { theme } = useUnistyles();
    // False at first, and true once the time is over: a tap after 200 ms does nothing, one after
    // 700 ms cancels. The button looks the same in both states, as its style does not depend on
    // this.
    const canCancel = useHasElapsed(CANCEL_AFTER_MS);
    return (
        <View style={styles.card}>
            <Spinner color={theme.colors.accent} />
            <View style={styles.texts}>
                <Text style={styles.title}>{t(start.createsBot ? 'home.botStarting' : 'home.voiceStarting')}</Text>
                {start.step ? <Text style={styles.step}>{start.step}</Text> : null}
            </View>
            <Pressable
                role="button"
                disabled={!canCancel}
                style={({ pressed }) => [styles.cancel, pressed && styles.pressed]}
                onPress={onCancel}
            >
                <Text style={styles.cancelText}>{t('common.cancel')}</Text>
            </Pressable>
        </View>
    );
}

/**
 * The 4 to the right of the card and the 12 inside the button add up to 16, the same as the
 * padding on the left, while the button keeps a larger area to touch.
 */
const styles = StyleSheet.create((theme) => ({
    card: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 14,
        marginTop: 16,
        marginHorizontal: 16,
        paddingLeft: 16,
        paddingRight: 4,
        paddingVertical: 10,
        borderRadius: 14,
        backgroundColor: theme.colors.surface,
    },
    texts: { flex: 1, minWidth: 0 },
    title: { ...Typography.default('semiBold'), fontSize: 15, lineHeight: 20, color: theme.colors.text },
    step: { fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    cancel: { minHeight: 44, justifyContent: 'center', paddingHorizontal: 12 },
    cancelText: { ...Typography.default('semiBold'), fontSize: 15, color: theme.colors.accent },
    pressed: { opacity: 0.5 },
}));
