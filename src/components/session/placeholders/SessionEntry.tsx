/*
 * Shows how far the start of a session has come, as a bar above the composer or as a placeholder
 * for the transcript. Both read the same entry: as long as its error is null they show a spinner
 * and the phase, afterwards the error and a button to retry. The retry itself is left to the
 * caller, and so is the choice between the two. A third component renders nothing and only keeps
 * the screen on while it is mounted.
 */
import { useEffect } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { layout } from '@/components/kit/dimensions/layout';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { Spinner } from '@/components/kit/Spinner';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { keepAwake } from '@/platform/screen/keepAwake';
import type { SessionEntryState } from '@/sync/newSession/start/sessionEntry';
import { t } from '@/text/t';
import { placeholderStyles } from './placeholderStyles';

/** The progress of a session whose screen was opened before the session was ready. */

interface Props {
    /**
     * A null error means that the start is still going on. Any other value ends the spinner and
     * offers the retry.
     */
    entry: SessionEntryState;
    onRetry: () => void;
}

/**
 * The error is shown as it is, in place of the phase. Every phase other than "connecting" reads as
 * initializing.
 */
const describe = ({ phase, error }: SessionEntryState) =>
    error ?? t(phase === 'connecting' ? 'sessionEntry.connecting' : 'sessionEntry.initializing');

/** Shown above the composer, once the session is there. */
export function SessionEntryBar({ entry, onRetry }: Props) {
    // Compared with null, like the ?? in describe, so an empty error text would also count as a
    // failure.
    const hasFailed = entry.error !== null;
    return (
        <View style={styles.bar}>
            {hasFailed ? null : <Spinner />}
            <Text numberOfLines={scaledLines(2)} style={[styles.text, hasFailed && styles.failure]}>
                {describe(entry)}
            </Text>
            {hasFailed ? (
                <Pressable
                    role="button"
                    aria-label={t('common.retry')}
                    hitSlop={8}
                    style={styles.retry}
                    onPress={onRetry}
                >
                    <Text style={styles.retryText}>{t('common.retry')}</Text>
                </Pressable>
            ) : null}
        </View>
    );
}

/** Shown in place of the transcript, until the session is there. */
export function SessionEntryPlaceholder({ entry, onRetry }: Props) {
    // The same test as in the bar, so that both views switch from spinner to retry on the same
    // entry.
    const hasFailed = entry.error !== null;
    return (
        <LiveRegion style={[placeholderStyles.column, styles.airy]}>
            {hasFailed ? null : <Spinner />}
            <Text style={placeholderStyles.line}>{describe(entry)}</Text>
            {hasFailed ? <RoundButton size="normal" title={t('common.retry')} onPress={onRetry} /> : null}
        </LiveRegion>
    );
}

/** Keeps the phone awake: falling asleep would interrupt the start. */
export function SessionEntryKeepAwake() {
    // The empty list makes this run once per mount. What keepAwake returns is handed to React as
    // the effect's cleanup, so the arrow must keep returning it.
    useEffect(() => keepAwake(), []);
    return null;
}

/**
 * The retry in the bar is at least 28 wide and high; with a hitSlop of 8 on each side that makes
 * 28 + 8 + 8 = 44 to touch.
 */
const styles = StyleSheet.create((theme) => ({
    bar: {
        flexDirection: 'row',
        alignItems: 'center',
        alignSelf: 'center',
        gap: 10,
        width: '100%',
        maxWidth: layout.maxWidth,
        paddingHorizontal: 20,
        paddingVertical: 8,
        _web: { pointerEvents: 'auto' },
    },
    text: { flex: 1, fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    failure: { color: theme.colors.textDestructive },
    retry: { minWidth: 28, minHeight: 28, justifyContent: 'center', ...touchMargin(8) },
    retryText: { ...Typography.default('semiBold'), fontSize: 14, color: theme.colors.textLink },
    airy: { gap: 16 },
}));
