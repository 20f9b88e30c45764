/*
 * Draws the frame around a user's message: the author's name for another participant, the content
 * passed as `children`, and below it the status, the error and the retry button. The status has
 * two sources: `isLate` from the caller, and `usePendingStatusVisible`, which can hold it back for
 * a while. While either is true, the content is dimmed and a status line shows. An error does not
 * depend on them, so both lines can stand together.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { useDecision } from '@/components/kit/decision/useDecision';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { isOtherParticipantMessage } from '@/sync/transcript/messageSortKey';
import type { MessageAuthor } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { usePendingStatusVisible } from './usePendingStatusVisible';

interface Props {
    id: string;
    /** The message still waits for the relay. */
    isLate?: boolean;
    /**
     * On its own this brings up the status only about a second after `createdAt`.
     */
    pending?: boolean;
    /**
     * Makes a pending message show its status at once, with the label about the current turn
     * unless `isLate` is set too.
     */
    queuedWhileBusy?: boolean;
    createdAt: number;
    /**
     * Counts as a failure whenever it is not `undefined`.
     */
    sendError?: string;
    /** Called for the user's own message that was not sent. */
    onRetry: () => void;
    author?: MessageAuthor;
    children: ReactNode;
}

/** Who wrote a message, and what has become of it. */
export function UserMessageFrame(props: Props) {
    const { isLate = false, pending = false, queuedWhileBusy = false, sendError, onRetry, author, children } = props;
    // Gets `props` whole because the hook reads `id` and `createdAt` from it.
    const isUnaccepted = usePendingStatusVisible(pending, queuedWhileBusy, props);
    const isWaiting = isLate || isUnaccepted;
    // Decides more than the side: another participant's message shows a name and has no retry
    // button, even if it carries an error.
    const isOther = isOtherParticipantMessage({ author });
    const side = isOther ? styles.left : styles.right;
    return (
        <View style={[styles.frame, side]}>
            {isOther ? (
                <Text numberOfLines={scaledLines(1)} style={[styles.line, styles.author]}>
                    {author?.name}
                </Text>
            ) : null}
            <View style={[styles.block, isWaiting && styles.waiting]}>{children}</View>
            {isWaiting ? (
                <Text style={styles.line}>
                    {queuedWhileBusy && !isLate ? t('message.sendsAfterThisTurn') : t('message.sending')}
                </Text>
            ) : null}
            {sendError === undefined ? null : (
                <Text style={[styles.line, styles.failure, !isOther && styles.flushRight]}>
                    {t('message.sendFailed', { reason: sendError })}
                </Text>
            )}
            {sendError === undefined || isOther ? null : <RetryButton onPress={onRetry} />}
        </View>
    );
}

/**
 * A press takes the message away, and then the button of another failed message may move to this place. `whenMeant`
 * keeps a second tap from pressing that one too.
 */
function RetryButton({ onPress }: { onPress: () => void }) {
    const { whenMeant } = useDecision('');
    return (
        <View>
            <TextButton title={t('common.retry')} onPress={whenMeant(onPress)} />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    frame: { gap: 4, paddingVertical: 6 },
    left: { alignItems: 'flex-start', paddingLeft: 16, paddingRight: 40 },
    right: { alignItems: 'flex-end', paddingLeft: 40, paddingRight: 16 },
    block: { maxWidth: '100%' },
    waiting: { opacity: 0.45 },
    line: { maxWidth: '100%', paddingHorizontal: 4, fontSize: 12, lineHeight: 16, color: theme.colors.textSecondary },
    author: { ...Typography.default('semiBold') },
    failure: { color: theme.colors.textDestructive },
    flushRight: { textAlign: 'right' },
}));
